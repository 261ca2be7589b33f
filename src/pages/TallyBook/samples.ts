// Sample data for the tally book, because no server stores one yet.
import Account from '~icons/mdi/account-hard-hat'
import Cash from '~icons/mdi/cash-multiple'
import Tools from '~icons/mdi/tools'

/** The kinds of expenses. */
export const types = [
  { name: '配件耗材', icon: Tools, money: 300 },
  { name: '人工工资', icon: Account, money: 3000 },
  { name: '其他', icon: Cash, money: 3000 },
]

/** A drawing of a water tap, in place of a photo. */
export const picture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24"><path fill="#e8eeff" d="M0 0h24v24H0z"/>' +
    '<path fill="#5780fe" d="M9 5h6v2h-2v2h3a4 4 0 0 1 4 4v3h-4v-2H4V9h7V7H9zm8 13h2v2h-2z"/></svg>',
)}`
