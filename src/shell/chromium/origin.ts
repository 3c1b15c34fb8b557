import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type AddressInfo, type Socket } from 'node:net';
import { BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';
import { makeCertificate, type Certificate } from './certificate.ts';

export const ORIGIN_HOST = new URL(BROWSER_ORIGIN).host;
export const ORIGIN_COOKIE = '__Host-shell';

/** The page's own origin, as far as the browser has to know it to start. What answers there is read meanwhile. */
export interface Origin {
  port: number;
  certificate: Certificate;
  /** Opens it, as a cookie in the browser's own store. */
  token: string;
}

export async function openOrigin(connect: (socket: Socket) => void): Promise<Origin> {
  const listener = createServer(connect).listen(0, '127.0.0.1');
  const listening = once(listener, 'listening');
  const certificate = makeCertificate(ORIGIN_HOST);
  await listening;
  const { port } = listener.address() as AddressInfo;
  return { port, certificate, token: randomBytes(32).toString('base64url') };
}

export const originCookie = ({ token }: Origin): object => ({
  name: ORIGIN_COOKIE,
  value: token,
  url: BROWSER_ORIGIN,
  path: '/',
  secure: true,
  httpOnly: true,
  sameSite: 'Strict',
});
