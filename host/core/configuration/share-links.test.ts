import { describe, expect, it } from 'vitest'
import { convertShareLinks } from './share-links.ts'

const base64 = (text: string) => Buffer.from(text).toString('base64')
const base64url = (text: string) => Buffer.from(text).toString('base64url')
const packedVmess = {
  v: '2',
  ps: 'Line',
  add: 'a.com',
  port: '443',
  id: 'uuid',
  aid: '2',
  scy: 'none',
  net: 'ws',
  type: 'none',
  host: 'cdn.com',
  path: '/p',
  tls: 'tls',
  sni: 'b.com',
}
const tls = { sni: 'b.com', 'skip-cert-verify': true }

describe('a share link becomes a proxy', () => {
  it.for<[link: string, type: string, options: object]>([
    [
      `ss://${base64url('aes-128-gcm:p:w')}@a.com:443/?plugin=obfs-local%3Bobfs%3Dhttp%3Bobfs-host%3Db.com#Line`,
      'ss',
      {
        cipher: 'aes-128-gcm',
        password: 'p:w',
        plugin: 'obfs',
        'plugin-opts': { mode: 'http', host: 'b.com' },
      },
    ],
    [
      `ss://${base64('aes-128-gcm:p@a.com:443')}#Line`,
      'ss',
      { cipher: 'aes-128-gcm', password: 'p' },
    ],
    [
      `ssr://${base64url(`a.com:443:origin:rc4:plain:${base64url('pw')}/?remarks=${base64url('Line')}`)}`,
      'ssr',
      { cipher: 'rc4', password: 'pw', protocol: 'origin', obfs: 'plain' },
    ],
    [
      `vmess://${base64(JSON.stringify(packedVmess))}`,
      'vmess',
      {
        uuid: 'uuid',
        alterId: 2,
        cipher: 'none',
        tls: true,
        sni: 'b.com',
        servername: 'b.com',
        network: 'ws',
        'ws-opts': { path: '/p', headers: { Host: 'cdn.com' } },
      },
    ],
    [
      'vless://uuid@a.com:443?security=reality&pbk=KEY&sid=01&fp=chrome&flow=f&type=grpc&serviceName=s#Line',
      'vless',
      {
        uuid: 'uuid',
        flow: 'f',
        tls: true,
        'client-fingerprint': 'chrome',
        network: 'grpc',
        'reality-opts': { 'public-key': 'KEY', 'short-id': '01' },
        'grpc-opts': { 'grpc-service-name': 's' },
      },
    ],
    [
      'trojan://p%40w@a.com:443?sni=b.com&allowInsecure=1#Line',
      'trojan',
      { password: 'p@w', servername: 'b.com', ...tls },
    ],
    [
      'hysteria://a.com:443?auth=key&peer=b.com&insecure=1&upmbps=10&downmbps=20#Line',
      'hysteria',
      { 'auth-str': 'key', up: '10', down: '20', ...tls },
    ],
    ...['hysteria2', 'hy2', 'HY2+realm'].map((scheme): [string, string, object] => [
      `${scheme}://pw@a.com:443?sni=b.com&insecure=1&obfs=salamander&obfs-password=o#Line`,
      'hysteria2',
      { password: 'pw', obfs: 'salamander', 'obfs-password': 'o', ...tls },
    ]),
    [
      'tuic://uuid:pw@a.com:443?congestion_control=bbr&alpn=h3,h2#Line',
      'tuic',
      { uuid: 'uuid', password: 'pw', 'congestion-controller': 'bbr', alpn: ['h3', 'h2'] },
    ],
    ['socks5://me:pw@a.com:443#Line', 'socks5', { username: 'me', password: 'pw' }],
    [`socks://${base64('me:pw')}@a.com:443#Line`, 'socks5', { username: 'me', password: 'pw' }],
    ['anytls://pw@a.com:443?sni=b.com&insecure=1#Line', 'anytls', { password: 'pw', ...tls }],
    [
      'mierus://me:pw@a.com?port=443&protocol=TCP#Line',
      'mieru',
      { username: 'me', password: 'pw', transport: 'TCP' },
    ],
  ])('%s', ([link, type, options]) => {
    expect(convertShareLinks(link)).toEqual([
      { name: 'Line', type, server: 'a.com', port: 443, ...options },
    ])
  })

  it('of its own name, in a list as a whole in base64', () => {
    const list = [
      'trojan://a@a.com:1#Line',
      'https://a.com',
      '',
      'trojan://b@a.com:2#Line',
      'ss://',
      `vmess://${base64('{"damaged')}`,
      'trojan://c@a.com:99999#Line',
    ]
    const names = convertShareLinks(base64(list.join('\r\n'))).map(({ name }) => name)
    expect(names).toEqual(['Line', 'Line 2'])
  })
})
