import { staff_list } from '@/api/endpoints/repair_man'

/** A source of engineers, as the server finds them by name. */
export const engineers = (pageSize = 10) => ({
  title: '选择师傅',
  placeholder: '输入名称搜索',
  pageSize,
  page: (page: number, keyword: string) => staff_list({ page, pageSize, keyword }),
})
