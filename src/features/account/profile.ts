/*
 * Shows the stored name and mobile number until the loaded profile replaces them.
 */
import { ref } from 'vue'
import { type Profile, user_center } from '@/api/endpoints/user'
import { stored } from '@/api/stored'
import { latest } from '@/ui/latest'

/** Loads the profile of the signed-in user. */
export function useProfile() {
  const profile = ref<Partial<Profile>>({ name: stored.user?.name, mobile: stored.user?.mobile })
  const loadProfile = latest(
    () => user_center(),
    data => {
      // A reply without `user_data` keeps what is shown; a missing `is_work` becomes 0.
      const user_data = data?.user_data ?? profile.value
      profile.value = { ...user_data, is_work: user_data.is_work ?? 0 }
    },
    'silent',
  )
  return { profile, loadProfile }
}
