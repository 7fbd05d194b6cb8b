import { computed, onMounted, ref, type Ref, watch } from 'vue'
import { currentPage, usePage } from '@/navigation/stack'
import { layOver } from '@/platform/system'

/**
 * For what lies over a page: it is in sight only while its page is, and going back closes it before the page.
 */
export function useOverlay(shown: Ref<boolean>, close: () => void = () => (shown.value = false)) {
  const page = usePage()
  // Only a popup that turns from hidden to shown slides in and takes the focus.
  const isMounted = ref(false)
  onMounted(() => (isMounted.value = true))
  const visible = computed(() => isMounted.value && shown.value && currentPage.value === page)
  watch(visible, (now, _, over) => now && over(layOver(close)))
  return visible
}
