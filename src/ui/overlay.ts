import { computed, type Ref, watch } from 'vue'
import { currentPage, usePage } from '@/navigation/stack'

/**
 * For what lies over a page: it is in sight only while its page is, and the phone's back button closes it before the
 * page.
 */
export function useOverlay(shown: Ref<boolean>, close: () => void = () => (shown.value = false)) {
  const page = usePage()
  const visible = computed(() => shown.value && currentPage.value === page)
  watch(
    visible,
    (now, _, over) => {
      if (!now) return
      page.onBack.push(close)
      over(() => page.onBack.splice(page.onBack.indexOf(close), 1))
    },
    { immediate: true },
  )
  return visible
}
