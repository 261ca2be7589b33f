// Those who live in a project's rooms and pay for what they use.
import { answer, needs } from '../answer'
import { word } from '../fields'
import { perProject, range, sumMoney } from '../seed'
import { buildingsOf } from './buildings'

const families = [...'王李张刘陈杨黄赵吴周徐孙马朱胡郭何林高罗', '欧阳', '司马']
const given =
  '子涵 雨桐 浩宇 欣怡 俊杰 思远 梦瑶 一鸣 佳琪 晨 志强 静 晓峰 若曦 天佑 雪 嘉豪 语嫣 文博 婷'.split(' ')

export const residentsOf = perProject('residents', (dice, project) => {
  let number = 0
  return buildingsOf(project).flatMap(building =>
    building.floors.flatMap(floor =>
      floor.rooms.flatMap(room =>
        range(1, 3 + dice(3)).map(() => {
          const habit = dice(100)
          return {
            name: families[dice(families.length)] + given[dice(given.length)],
            // Nobody can have these numbers: none begin with 161.
            phone: `161${String((++number * 31_415_927) % 1e8).padStart(8, '0')}`,
            /** 0: as usual, 1: frozen. */
            status: dice(60) ? 0 : 1,
            /** 1: active, 2: asleep, 3: has consumed. */
            active_status: habit < 6 ? 2 : habit < 17 ? 1 : 3,
            /** In yuan: most hold little, a few much. */
            balance: (dice(100) * dice(110)) / 100,
            place: { building, floor, room },
          }
        }),
      ),
    ),
  )
})

answer(
  'staffAnalysisBalance',
  {},
  needs(
    1,
    needs(199, ({ project }) => ({
      total_balance: sumMoney(residentsOf(project), ({ balance }) => balance),
    })),
  ),
)

answer(
  'staffAnalysisCount',
  { status: word('0,1'), page_index: word('1'), page_size: word('1') },
  needs(
    1,
    needs(198, ({ project }) => {
      const count = (habit: number) =>
        residentsOf(project).filter(({ active_status }) => active_status === habit).length
      return { total_count: residentsOf(project).length, inactive_count: count(2), consume_count: count(3) }
    }),
  ),
)
