import dayjs from 'dayjs'

/** Reads gender and age from an identity number of 18 digits. Other numbers, such as a passport's, give none. */
export function ownerOf(idCard = '') {
  if (!/^\d{17}[\dX]$/i.test(idCard)) return { gender: '', age: '' }
  const birthday = dayjs(`${idCard.slice(6, 10)}-${idCard.slice(10, 12)}-${idCard.slice(12, 14)}`)
  return { gender: Number(idCard[16]) % 2 ? '男' : '女', age: dayjs().diff(birthday, 'year') }
}
