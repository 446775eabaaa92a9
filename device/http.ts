/**
 * Requests to the outside.
 *
 * A failed one is a `DeviceError` of kind "http", with an `HttpFailure` as its code. When the server refused, its status
 * is in `details.status`.
 */
export interface Http {
  /** Returns the whole answer. */
  request(request: HttpRequest, signal?: AbortSignal): Promise<HttpAnswer>
  /** Writes the body to the file once it is complete. Progress includes the total if the server sent a length. */
  download(
    request: HttpRequest,
    path: string,
    signal?: AbortSignal,
    onProgress?: (received: number, total: number | undefined) => void,
  ): Promise<HttpHead>
}

export interface HttpRequest {
  /** A user and password in it are sent as basic authentication. */
  readonly url: string
  /** GET when missing. */
  readonly method?: string
  readonly headers?: Readonly<Record<string, string>>
  readonly body?: string | Uint8Array
  /** The proxy for the connection. Connections to 127.0.0.1 are always direct. */
  readonly proxy?: HttpProxy
  /** Called with each certificate that can't be trusted. */
  readonly onUntrusted?: (certificate: UntrustedCertificate) => void
  /** Accepts certificates that can't be trusted. */
  readonly acceptUntrusted?: boolean
  /** Whether a GET follows redirects; true when missing. */
  readonly followRedirects?: boolean
  /**
   * For a URL from an untrusted source: only https servers outside this machine and its network are asked, also after a
   * redirect. A proxy resolves names itself; there, only the certificate keeps local servers out.
   */
  readonly publicOnly?: boolean
  /** The lowest status that counts as a failure; 300 when missing. */
  readonly refusedFrom?: number
  /** For each connection, in milliseconds. */
  readonly connectTimeout?: number
  /** For everything until the answer is complete, in milliseconds. */
  readonly timeout?: number
  /** Milliseconds without any data sent or received; a minute when missing. */
  readonly idleTimeoutMs?: number
  /** The limit for the decompressed body; 64 MiB when missing. */
  readonly maxBodyBytes?: number
}

export interface HttpProxy {
  readonly host: string
  readonly port: number
  readonly user?: string
  readonly password?: string
}

export interface UntrustedCertificate {
  readonly host: string
  readonly port: number
  readonly issuer: string
}

export interface HttpHead {
  readonly status: number
  /** In the server's order, with lower-case names. Repeated headers stay separate. */
  readonly headers: readonly HttpHeader[]
}

export type HttpHeader = readonly [name: string, value: string]

export interface HttpAnswer extends HttpHead {
  readonly body: Uint8Array
}

export type HttpFailure =
  | 'connect-timeout'
  | 'send-timeout'
  | 'receive-timeout'
  /** The name of the server could not be looked up. */
  | 'dns'
  /** The server's certificate can't be trusted. */
  | 'certificate'
  /** The TLS handshake failed, but not because of the certificate. */
  | 'tls'
  /** The connection was refused or lost, or was no HTTP. */
  | 'connection'
  /** The server answered with a status from `refusedFrom` on. */
  | 'bad-response'
  | 'unknown'
