import { Paged } from '../../elements/paged.ts'
import { provide } from '../../state/container/provide.ts'
import type { PlatformInviteRecord } from '../records.ts'
import { platformInviteRewardSourceProvider } from '../source.ts'

/** The friends of the person. They have no id, and two masked addresses may be alike: none is taken for a double. */
class PlatformInviteRecords extends Paged<PlatformInviteRecord> {
  protected override build() {
    this.watch(platformInviteRewardSourceProvider)
    return super.build()
  }

  protected override fetch(page: number, signal: AbortSignal) {
    return this.read(platformInviteRewardSourceProvider).records(page, signal)
  }
}

/** Goes with its page, so that each visit begins anew. */
export const platformInviteRecordsProvider = provide(PlatformInviteRecords, { keepAlive: false })
