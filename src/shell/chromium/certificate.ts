/*
 * Builds a self-signed X.509 certificate by hand out of nested DER elements, each helper wrapping
 * finished bytes in a tag and a length. A fresh P-256 key signs the content, and the same public
 * key bytes go into the certificate and into the pin's hash, so the two match.
 */
import { createHash, createSign, generateKeyPairSync, randomBytes } from 'node:crypto';
import { isIPv4 } from 'node:net';

export interface Certificate {
  key: string;
  cert: string;
  /** SHA-256 of the public key, base64: by it alone the browser knows the certificate. */
  pin: string;
}

const der = (tag: number, ...parts: Buffer[]): Buffer => {
  const body = Buffer.concat(parts);
  const size: number[] = [];
  for (let rest = body.length; rest > 0; rest >>= 8) size.unshift(rest & 0xff);
  // Below 128 the length is a single byte; longer bodies first give the count of length bytes, so
  // 300 becomes 82 01 2c.
  const length = body.length < 0x80 ? [body.length] : [0x80 | size.length, ...size];
  return Buffer.concat([Buffer.from([tag, ...length]), body]);
};
const sequence = (...parts: Buffer[]) => der(0x30, ...parts);
const oid = (hex: string) => der(0x06, Buffer.from(hex, 'hex'));
const bits = (content: Buffer) => der(0x03, Buffer.from([0]), content);
/**
 * The year keeps two digits: 2031-02-03T04:05:06.000Z becomes 310203040506Z.
 */
const time = (date: Date) => der(0x17, Buffer.from(`${date.toISOString().replace(/[-:T]/g, '').slice(2, 14)}Z`));

const ECDSA_SHA256 = sequence(oid('2a8648ce3d040302'));
const DAY_MS = 86_400_000;

const hostName = (host: string) =>
  isIPv4(host) ? der(0x87, Buffer.from(host.split('.').map(Number))) : der(0x82, Buffer.from(host));

/** A certificate for one run of the application: its key is never stored anywhere. */
export function makeCertificate(...hosts: [string, ...string[]]): Certificate {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const publicInfo = publicKey.export({ type: 'spki', format: 'der' });
  const name = sequence(der(0x31, sequence(oid('550403'), der(0x0c, Buffer.from(hosts[0])))));
  const alternativeName = sequence(oid('551d11'), der(0x04, sequence(...hosts.map(hostName))));
  const serial = randomBytes(16);
  // Clears the sign bit and sets the next one, so the serial is positive and its first byte is
  // never zero.
  serial[0] = (serial[0]! & 0x7f) | 0x40;
  // The standard fixes this order; the name stands first as issuer, then as subject.
  const content = sequence(
    der(0xa0, der(0x02, Buffer.from([2]))),
    der(0x02, serial),
    ECDSA_SHA256,
    name,
    sequence(time(new Date(Date.now() - DAY_MS)), time(new Date(Date.now() + 365 * DAY_MS))),
    name,
    publicInfo,
    der(0xa3, sequence(alternativeName)),
  );
  const signature = createSign('sha256').update(content).sign(privateKey);
  const base64 = sequence(content, ECDSA_SHA256, bits(signature)).toString('base64');
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    cert: `-----BEGIN CERTIFICATE-----\n${base64.replace(/.{64}/g, '$&\n')}\n-----END CERTIFICATE-----\n`,
    pin: createHash('sha256').update(publicInfo).digest('base64'),
  };
}
