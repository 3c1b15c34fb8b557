import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

export interface Certificate {
  /** For `NODE_EXTRA_CA_CERTS` and `SSL_CERT_FILE` of whoever is to trust it. */
  file: string;
  cert: string;
  key: string;
}

/** Makes a certificate for this machine's own addresses. */
export function makeCertificate(folder: string): Certificate {
  const [file, keyFile] = [join(folder, 'loopback.pem'), join(folder, 'loopback.key')];
  const names = 'subjectAltName=DNS:localhost,DNS:*.localhost,IP:127.0.0.1';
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
