const tones = ['9db4e6', 'c8bfa9', 'a9c8b4', 'd6b0a0', 'b0a9c8']

/** Pictures that can be told apart. */
export const photos = (count: number) =>
  tones.slice(0, count).map(tone => ({
    url: `data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='8' height='6' style='background:%23${tone}'/>`,
    fileName: '未命名',
  }))
