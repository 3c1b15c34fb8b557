import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import tls from 'node:tls';
import { makeCertificate as make } from '#shell/chromium/certificate.ts';

export interface Certificate {
  /** For `NODE_EXTRA_CA_CERTS` and `SSL_CERT_FILE` of whoever is to trust it. */
  file: string;
  cert: string;
  key: string;
}

/** For this machine's own addresses, and for a name that only a proxy can find. */
export function makeCertificate(folder: string): Certificate {
  const { cert, key } = make('localhost', 'packages.test', '127.0.0.1');
  const file = join(folder, 'loopback.pem');
  writeFileSync(file, cert);
  return { file, cert, key };
}

let trusted: string | undefined;

/** Lets this process trust it too, which otherwise had to be told before its start. Of two with one name the older would count. */
export function trust({ cert }: Pick<Certificate, 'cert'>): void {
  const isFirst = trusted === undefined;
  trusted = cert;
  if (!isFirst) return;
  const { createSecureContext } = tls;
  tls.createSecureContext = (options) => {
    const secure = createSecureContext(options);
    if (!options?.ca) (secure.context as { addCACert(cert: string): void }).addCACert(trusted!);
    return secure;
  };
}
