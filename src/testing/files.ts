import { flushPromises } from '@vue/test-utils'

/** Chooses these files in the open file chooser, or cancels it if there are none. */
export async function chooseInBrowser(...files: File[]) {
  const input = document.querySelector<HTMLInputElement>('input[type=file]')
  if (!input) throw new Error('no file chooser is open')
  Object.defineProperty(input, 'files', { value: files })
  input.dispatchEvent(new Event(files.length ? 'change' : 'cancel'))
  await flushPromises()
}

const pixel = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR4nGNgYGBgAAAABQABpfZFQAAAAABJRU5ErkJggg==',
  'base64',
)
export const photo = (name = 'photo.png') => new File([pixel], name, { type: 'image/png' })
