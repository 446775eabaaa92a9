/** What a view is known by while it is busy. */
export type LoadingTag = 'access' | 'checkUpdate' | 'proxies'

/** What the search text of a view is known by. */
export type QueryTag = 'access'

/** Whether the core or the app itself is renewing a resource. */
export type UpdatingScope = 'core' | 'local'
