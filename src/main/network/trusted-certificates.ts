import { existsSync, readFileSync } from 'node:fs';
import tls from 'node:tls';

/** Where the distributions keep all certificates that the computer trusts, those of a company among them. */
const SYSTEM_BUNDLES = [
  '/etc/ssl/certs/ca-certificates.crt',
  '/etc/pki/tls/certs/ca-bundle.crt',
  '/etc/ssl/ca-bundle.pem',
  '/etc/ssl/cert.pem',
];

/** Has downloads trust whom this computer trusts: uv and Node by themselves know only the public authorities. */
export function downloadTrustEnv(
  { env, platform }: Pick<NodeJS.Process, 'env' | 'platform'>,
  bundles: readonly string[] = SYSTEM_BUNDLES,
): Record<string, string> {
  const { NODE_EXTRA_CA_CERTS, SSL_CERT_FILE, SSL_CERT_DIR } = env;
  const file = SSL_CERT_FILE || (platform === 'linux' && !SSL_CERT_DIR && bundles.find((path) => existsSync(path)));
  return {
    ...(NODE_EXTRA_CA_CERTS && { NODE_EXTRA_CA_CERTS }),
    ...(file && { SSL_CERT_FILE: file }),
    // The name that older and newer versions of uv have for the same.
    ...(platform !== 'linux' && { UV_NATIVE_TLS: 'true', UV_SYSTEM_CERTS: 'true' }),
  };
}

/** The same for the host's own requests; undefined where Node's own list is all there is. */
export function trustedContext(env: Readonly<Record<string, string | undefined>>): tls.SecureContext | undefined {
  const files = [env['NODE_EXTRA_CA_CERTS'], env['SSL_CERT_FILE']].flatMap((path) => (path ? read(path) : []));
  const system = env['UV_SYSTEM_CERTS'] ? systemStore() : [];
  if (files.length + system.length === 0) return undefined;
  return tls.createSecureContext({ ca: [...tls.rootCertificates, ...system, ...files] });
}

function read(path: string): string[] {
  try {
    return [readFileSync(path, 'utf8')];
  } catch {
    return [];
  }
}

/** Newer versions of Node can read the store of Windows and macOS. */
const systemStore = (): string[] =>
  (tls as { getCACertificates?: (type: 'system') => string[] }).getCACertificates?.('system') ?? [];
