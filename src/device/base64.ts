export async function encodeBase64(bytes: Blob) {
  const reader = new FileReader()
  await new Promise(resolve => {
    reader.addEventListener('load', resolve)
    reader.readAsDataURL(bytes)
  })
  return (reader.result as string).split(',')[1]
}

export const decodeBase64 = (text: string) => Uint8Array.from(atob(text), letter => letter.charCodeAt(0))
