import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { rootCertificates } from 'node:tls';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { downloadProxyEnv } from '#main/network/proxy-env.ts';
import { parseInternetSettings, type SystemProxy } from '#main/network/system-proxy.ts';
import { downloadTrustEnv } from '#main/network/trusted-certificates.ts';
import { downloadUvInstallScript } from '#main/runtime/download/uv-install-script.ts';
import { setupProxyForUrl } from '#shared/utils/proxy-for-url.ts';
import { makeCertificate, trust, type Certificate } from '#tests/support/first-start/certificate.ts';
import { startIndex, type Fault, type IndexServer } from '#tests/support/first-start/index-server.ts';
import { startProxy, type ProxyServer } from '#tests/support/first-start/proxy-server.ts';

const LOOPBACK = 'localhost,127.0.0.1,::1';
const windows = (env: NodeJS.ProcessEnv, system?: SystemProxy) =>
  downloadProxyEnv({ env, platform: 'win32' }, () => system);

test("an installation uses the user's proxy, else the one of Windows", () => {
  const system = { server: 'http=one:80;https=two:81', bypass: '*.home.test;printer' };
  expect(windows({ https_proxy: 'http://own:1', PATH: 'x' }, system)).toEqual({
    https_proxy: 'http://own:1',
    NO_PROXY: LOOPBACK,
    no_proxy: LOOPBACK,
  });
  const direct = `intern.test,.home.test,printer,${LOOPBACK}`;
  expect(windows({ no_proxy: 'intern.test, ' }, system)).toEqual({
    HTTP_PROXY: 'http://one:80',
    HTTPS_PROXY: 'http://two:81',
    NO_PROXY: direct,
    no_proxy: direct,
  });
  expect(windows({}, { server: 'socks=three:82; http=bad/path' })).toMatchObject({
    HTTP_PROXY: 'socks5h://three:82',
    HTTPS_PROXY: 'socks5h://three:82',
  });
  expect(() => windows({}, { server: 'one', bypass: '<local>' })).toThrow(/^ONDRELLE_PROXY_BYPASS_UNSUPPORTED$/);
  expect(downloadProxyEnv({ env: {}, platform: 'linux' }, () => system)).toEqual({
    NO_PROXY: LOOPBACK,
    no_proxy: LOOPBACK,
  });
});

test('the settings of Windows are read from its registry', () => {
  const listing = (on: number) =>
    [
      String.raw`HKEY_CURRENT_USER\Software\Microsoft\Windows\CurrentVersion\Internet Settings`,
      `    ProxyEnable    REG_DWORD    0x${on}`,
      '    ProxyServer    REG_SZ    proxy.test:8080',
      '    ProxyOverride    REG_SZ    *.test;<local>',
      '',
    ].join('\r\n');
  expect(parseInternetSettings(listing(1))).toEqual({ server: 'proxy.test:8080', bypass: '*.test;<local>' });
  expect(parseInternetSettings(listing(0))).toBeUndefined();
});

test.each([
  ['https://a.test/', { HTTPS_PROXY: 'one:1', all_proxy: 'two:2' }, 'http://one:1'],
  ['https://a.test/', { http_proxy: 'one:1', all_proxy: 'socks5h://two:2' }, 'socks5h://two:2'],
  ['https://a.test/', { https_proxy: 'one:1', no_proxy: 'a.test:8443, b.test' }, 'http://one:1'],
  ['https://a.test:8443/', { https_proxy: 'one:1', no_proxy: 'a.test:8443, b.test' }, ''],
  ['https://home.test/', { https_proxy: 'one:1', no_proxy: '.home.test' }, ''],
  ['https://deep.home.test/', { https_proxy: 'one:1', no_proxy: '*.home.test' }, ''],
  ['https://anotherhome.test/', { https_proxy: 'one:1', no_proxy: '.home.test' }, 'http://one:1'],
  ['https://[::1]:44/', { https_proxy: 'one:1', no_proxy: '::1' }, ''],
])('%s with %o goes through "%s"', (url, env, proxy) => {
  expect(setupProxyForUrl(url, env)).toBe(proxy);
});

const INSTALLER = '/uv/1/install.sh';
let certificate: Certificate;
let folder: string;
let index: IndexServer;
let proxy: ProxyServer;
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'proxies-'));
  certificate = makeCertificate(folder);
  trust(certificate);
  index = await startIndex(certificate, [], { [INSTALLER]: 'echo hello', '/long': 'x'.repeat(2 ** 21 + 1) });
  proxy = await startProxy('me:se cret@1');
});
afterAll(async () => {
  await Promise.all([index.close(), proxy.close()]);
  rmSync(folder, { recursive: true });
});

const fetchInstaller = (path = INSTALLER, host = 'localhost', env = {}, signal = new AbortController().signal) =>
  downloadUvInstallScript(`https://${host}:${index.port}${path}`, env, signal, 1);

test('a login for the proxy works, and a wrong one is refused without being told to anybody', async () => {
  const env = (login: string) => ({ https_proxy: `http://${login}@127.0.0.1:${proxy.port}`, no_proxy: LOOPBACK });
  expect(await fetchInstaller(INSTALLER, 'packages.test', env('me:se%20cret%401'))).toBe('echo hello');
  expect(proxy.targets).toEqual([`packages.test:${index.port}`]);
  const refused = await fetchInstaller(INSTALLER, 'packages.test', env('me:guess')).catch((error: Error) => error);
  expect(String(refused)).toContain('(407)');
  expect(String((refused as Error).stack)).not.toContain('guess');
});

test('a certificate in the list of this computer is trusted, directly and through a proxy', async () => {
  const list = join(folder, 'system.crt');
  const linux = (env = {}) => downloadTrustEnv({ env, platform: 'linux' }, ['/nonexistent', list]);
  writeFileSync(list, `${rootCertificates[0]}\n`);
  expect(linux()).toEqual({ SSL_CERT_FILE: list });
  expect(linux({ SSL_CERT_FILE: '/own' })).toEqual({ SSL_CERT_FILE: '/own' });
  await expect(fetchInstaller(INSTALLER, 'localhost', linux())).rejects.toThrow(/certificate/);

  writeFileSync(list, certificate.cert, { flag: 'a' });
  const proxied = { ...linux(), https_proxy: `http://me:se%20cret%401@127.0.0.1:${proxy.port}` };
  expect(await fetchInstaller(INSTALLER, 'localhost', linux())).toBe('echo hello');
  expect(await fetchInstaller(INSTALLER, 'packages.test', proxied)).toBe('echo hello');
});

test('the installer of uv survives passing faults, and gives up on lasting ones at once', async () => {
  const times = async (fault: (time: number) => Fault | undefined, path?: string) => {
    index.requests.length = 0;
    index.manners = { fault: (_, time) => fault(time) };
    const result = await fetchInstaller(path).catch((error: Error) => error.message);
    return [result, index.requests.length];
  };
  expect(await times((time) => (time < 3 ? 503 : undefined))).toEqual(['echo hello', 3]);
  expect(await times(() => 503)).toEqual(['uv installer download failed (503)', 3]);
  expect(await times(() => 404)).toEqual(['uv installer download failed (404)', 1]);
  expect(await times(() => ({ redirect: '/' }))).toEqual(['uv installer redirect limit exceeded', 6]);
  expect(await times(() => ({ redirect: 'http://localhost/' }))).toEqual(['uv installer requires HTTPS', 1]);
  expect(await times(() => undefined, '/long')).toEqual(['uv installer exceeds size limit', 1]);
});

test('without a network it is said what could not be fetched, and a cancelled download ends at once', async () => {
  await expect(downloadUvInstallScript('https://localhost:1/', {}, new AbortController().signal, 1)).rejects.toThrow(
    /^Failed to download uv's installer: .*ECONNREFUSED/,
  );
  await expect(fetchInstaller(INSTALLER, 'localhost', {}, AbortSignal.abort('enough'))).rejects.toBe('enough');
});
