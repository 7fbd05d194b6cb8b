import { computed, type Ref, watch } from 'vue'
import { currentPage, usePage } from '@/navigation/stack'
import { layOver } from '@/platform/system'

/**
 * For what lies over a page: it is in sight only while its page is, and going back closes it before the page.
 */
export function useOverlay(shown: Ref<boolean>, close: () => void = () => (shown.value = false)) {
  const page = usePage()
  const visible = computed(() => shown.value && currentPage.value === page)
  watch(visible, (now, _, over) => now && over(layOver(close)), { immediate: true })
  return visible
}
