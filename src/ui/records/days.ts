import { computed, ref, watch } from 'vue'
import type { Reply } from '@/api/request'
import type { Month } from '@/ui/calendar/DayCalendar.vue'
import { useRecord } from './record'

const textOf = ({ y, m }: Month) => `${y}-${String(m).padStart(2, '0')}`

/**
 * Loads the data for a `DayCalendar`: call `showMonth` on its event `changeYM`, and `showOtherMonth` on `otherMonth`,
 * for a week that reaches into another month. `dotList` has the days of both months for the calendar, `days` those of
 * the shown month. `load` gets a month as YYYY-MM.
 */
export function useDays<Day extends { date: string }>(load: (month: string) => Promise<Reply<Day[]>>) {
  function useMonth() {
    const month = ref<string>()
    const days = useRecord(async () => (month.value ? load(month.value) : { code: 1, msg: '', data: [] }))
    watch(month, () => days.reload())
    function show(newMonth?: Month) {
      month.value = newMonth && textOf(newMonth)
      // The last month's data must not show in the new one.
      days.data = undefined
    }
    return { days, show }
  }
  const { days, show: showMonth } = useMonth()
  const { days: otherDays, show: showOtherMonth } = useMonth()
  return { days, showMonth, showOtherMonth, dotList: computed(() => [...(days.data ?? []), ...(otherDays.data ?? [])]) }
}
