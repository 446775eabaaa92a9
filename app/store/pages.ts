import { lazyPage } from '../elements/pages/lazy-page.tsx'

// The pages of the store, for whoever shows one. Each is fetched when it is first shown.

export const SimpleStoreView = lazyPage(
  async () => (await import('./tab/view.tsx')).SimpleStoreView,
)

export const StoreOrdersPage = lazyPage(
  async () => (await import('./orders/history-page.tsx')).StoreOrdersPage,
)
