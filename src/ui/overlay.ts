import { computed, onMounted, ref, type Ref, watch } from 'vue'
import { currentPage, usePage } from '@/navigation/stack'
import { registerOverlay } from '@/platform/system'

/** For overlays: shown only while their page is visible, and closed first when the user goes back. */
export function useOverlay(shown: Ref<boolean>, close: () => void = () => (shown.value = false)) {
  const page = usePage()
  // A popup slides in and takes the focus only if it changes from hidden to shown.
  const isMounted = ref(false)
  onMounted(() => (isMounted.value = true))
  const visible = computed(() => isMounted.value && shown.value && currentPage.value === page)
  watch(visible, (now, _, onCleanup) => now && onCleanup(registerOverlay(close)))
  return visible
}
