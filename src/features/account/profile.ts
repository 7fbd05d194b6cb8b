import { ref } from 'vue'
import { type Profile, user_center } from '@/api/endpoints/user'
import { stored } from '@/api/stored'
import { ask } from '@/ui/ask'

/** How the signed-in user appears to others. */
export function useProfile() {
  const profile = ref<Partial<Profile>>({ name: stored.user?.name, mobile: stored.user?.mobile })

  async function loadProfile() {
    const data = await ask(user_center(), 'silent')
    if (data?.user_data) profile.value = data.user_data
  }

  return { profile, loadProfile }
}
