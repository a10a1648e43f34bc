import { expect, test } from 'vitest'
import { paragraphsIn } from './content'

test.each([
  ['outside<p class="a"> <img src="a.png"> </p>', [{ type: 'img', address: 'a.png' }]],
  ['<p>see <a href="x">one</a> or <a href="y">two</a></p>', [{ type: 'link', address: 'x', text: 'one' }]],
  ['<p><img src="a.png">a\n<b>b</b></p><p> </p>', [{ type: 'text', text: 'a\nb' }]],
])('lays out %s', (richText, paragraphs) => expect(paragraphsIn(richText)).toMatchObject(paragraphs))
