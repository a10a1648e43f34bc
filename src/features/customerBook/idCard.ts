import dayjs from 'dayjs'

/** What an 18-digit identity number tells about its owner; nothing when there is none. */
export function ownerOf(idCard = '') {
  const birthday = dayjs(`${idCard.slice(6, 10)}-${idCard.slice(10, 12)}-${idCard.slice(12, 14)}`)
  return idCard
    ? { gender: Number(idCard[16]) % 2 ? '男' : '女', age: dayjs().diff(birthday, 'year') }
    : { gender: '', age: '' }
}
