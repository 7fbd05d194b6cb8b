import { computed, ref, watch } from 'vue'
import type { Reply } from '@/api/request'
import type { Month } from '@/ui/calendar/DayCalendar.vue'
import { useRecord } from './record'

const textOf = ({ y, m }: Month) => `${y}-${String(m).padStart(2, '0')}`

/**
 * Loads the data for a `DayCalendar`, whose events call `showMonth` and `showOtherMonth`. `dotList` is for the calendar;
 * `days` has the shown month only. `load` gets a month as YYYY-MM.
 */
export function useDays<Day extends { date: string }>(load: (month: string) => Promise<Reply<Day[]>>) {
  function useMonth() {
    const month = ref<string>()
    const days = useRecord(async () => (month.value ? load(month.value) : { code: 1, msg: '', data: [] }))
    watch(month, () => days.reload())
    function show(shown?: Month) {
      month.value = shown && textOf(shown)
      // The data of another month must not show in this one.
      days.data = undefined
    }
    return { days, show }
  }
  const { days, show: showMonth } = useMonth()
  const { days: otherDays, show: showOtherMonth } = useMonth()
  return { days, showMonth, showOtherMonth, dotList: computed(() => [...(days.data ?? []), ...(otherDays.data ?? [])]) }
}
