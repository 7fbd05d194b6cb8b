import { ref } from 'vue'
import { type Profile, user_center } from '@/api/endpoints/user'
import { stored } from '@/api/stored'
import { latest } from '@/ui/latest'

/** Loads the profile of the signed-in user. */
export function useProfile() {
  const profile = ref<Partial<Profile>>({ name: stored.user?.name, mobile: stored.user?.mobile })
  const loadProfile = latest(
    () => user_center(),
    data => (profile.value = data?.user_data ?? profile.value),
    'silent',
  )
  return { profile, loadProfile }
}
