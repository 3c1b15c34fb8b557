import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import tls from 'node:tls';

export interface Certificate {
  /** For `NODE_EXTRA_CA_CERTS` and `SSL_CERT_FILE` of whoever is to trust it. */
  file: string;
  cert: string;
  key: string;
}

/** For this machine's own addresses, and for a name that only a proxy can find. */
export function makeCertificate(folder: string): Certificate {
  const [file, keyFile] = [join(folder, 'loopback.pem'), join(folder, 'loopback.key')];
  const names = 'subjectAltName=DNS:localhost,DNS:packages.test,IP:127.0.0.1';
  execFileSync(
    'openssl',
    ['req', '-x509', '-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:prime256v1', '-nodes', '-days', '30'].concat([
      '-subj',
      '/CN=localhost',
      '-addext',
      names,
      '-keyout',
      keyFile,
      '-out',
      file,
    ]),
    { stdio: 'pipe' },
  );
  return { file, cert: readFileSync(file, 'utf8'), key: readFileSync(keyFile, 'utf8') };
}

/** Lets this process trust it too, which otherwise had to be told before its start. */
export function trust({ cert }: Pick<Certificate, 'cert'>): void {
  const { createSecureContext } = tls;
  tls.createSecureContext = (options) => {
    const secure = createSecureContext(options);
    if (!options?.ca) (secure.context as { addCACert(cert: string): void }).addCACert(cert);
    return secure;
  };
}
