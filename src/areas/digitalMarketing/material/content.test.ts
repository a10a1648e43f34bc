import { expect, test } from 'vitest'
import { paragraphsIn } from './content'

test.each([
  ['outside<p class="a"> <img src="a.png"> </p>', [{ type: 'img', address: 'a.png' }]],
  ['<p>see <a href="x">one</a> or <a href="y">two</a></p>', [{ type: 'link', address: 'x', text: 'one' }]],
  [
    '<p><img src="a?b=1&amp;c=2"></p><p><a href="x?y=1&amp;z=2">three</a></p>',
    [{ address: 'a?b=1&c=2' }, { address: 'x?y=1&z=2', text: 'three' }],
  ],
  ['<p><img src="a.png">a\n<b>b</b></p><p> </p>', [{ type: 'text', text: 'a\nb' }]],
])('lays out %s', (richText, paragraphs) => expect(paragraphsIn(richText)).toMatchObject(paragraphs))
