import { Paged } from '../../elements/paged.ts'
import { provide } from '../../state/container/provide.ts'
import type { PlatformInviteRecord } from '../records.ts'
import { platformInviteRewardSourceProvider } from '../source.ts'

/** The invited friends. They have no ids, and masked addresses can be equal, so duplicates aren't removed. */
class PlatformInviteRecords extends Paged<PlatformInviteRecord> {
  protected override build() {
    this.watch(platformInviteRewardSourceProvider)
    return super.build()
  }

  protected override fetch(page: number, signal: AbortSignal) {
    return this.read(platformInviteRewardSourceProvider).records(page, signal)
  }
}

/** Disposed with its page, so that each visit loads the list again. */
export const platformInviteRecordsProvider = provide(PlatformInviteRecords, { keepAlive: false })
