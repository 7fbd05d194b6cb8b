import { computed, onMounted, ref, type Ref, watch } from 'vue'
import { currentPage, usePage } from '@/navigation/stack'
import { registerOverlay } from '@/platform/system'

/**
 * Returns whether an overlay is visible: only while its page is, too. If the user goes back, the overlay closes instead
 * of the page.
 */
export function useOverlay(shown: Ref<boolean>, close: () => void = () => (shown.value = false)) {
  const page = usePage()
  // A popup slides in and takes the focus only if it changes from hidden to shown.
  const isMounted = ref(false)
  onMounted(() => (isMounted.value = true))
  const visible = computed(() => isMounted.value && shown.value && currentPage.value === page)
  watch(visible, (isVisible, _, onCleanup) => isVisible && onCleanup(registerOverlay(close)))
  return visible
}
