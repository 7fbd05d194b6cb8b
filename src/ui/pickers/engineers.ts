import { staff_list } from '@/api/endpoints/repair_man'

/** Returns a source of engineers, whom the server finds by name. */
export const engineers = (pageSize = 10) => ({
  title: '选择师傅',
  placeholder: '输入名称搜索',
  pageSize,
  page: (page: number, keyword: string) => staff_list({ page, pageSize, keyword }),
})
