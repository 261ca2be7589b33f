import dayjs from 'dayjs'

/** Whole days: today, yesterday, the 7 and the 30 days before today. */
export function timeIndex(index: number) {
  const [from, to] = [
    [0, 0],
    [1, 1],
    [7, 1],
    [30, 1],
  ][index]
  const day = (ago: number, time: string) => dayjs().subtract(ago, 'day').format(`YYYY-MM-DD ${time}`)
  return { START_TIME: day(from, '00:00:00'), END_TIME: day(to, '23:59:59') }
}
