import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { isProgram } from '#main/backend/tool-paths.ts';
import { Hub } from '../hub.ts';
import { packageApplication, type PackagedApplication } from './packaged.ts';
import { startProxy } from './proxy-server.ts';
import { startStandIns } from './stand-ins.ts';

const BYTES_PER_SECOND = 3 << 20;
const MODEL_SECONDS = 10;
/** Long enough for the window to say so. */
const SILENCE_MS = 90_000;

export interface Wishes {
  /** The largest package falls silent once, on every connection. */
  stall: boolean;
  /** Only a proxy with a password leads outside. */
  proxy: boolean;
  /** Nothing outside answers. */
  offline: boolean;
  /** Every server shows a certificate that nobody vouches for. */
  distrust: boolean;
}

function read(file: string): string {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return '';
  }
}

/** Prepares a first start that lasts long enough to be watched. The same folder again gives the second start. */
export async function prepareFirstStart(folder: string, wishes: Wishes): Promise<PackagedApplication> {
  const home = join(folder, 'home');
  mkdirSync(home, { recursive: true });
  // The addresses are part of what a runtime is made from: with others it would be installed anew.
  const port = join(folder, 'port');
  const outside = await startStandIns(folder, {
    port: Number(read(port)),
    ...(wishes.proxy && { host: 'packages.test' }),
  });
  writeFileSync(port, String(outside.index.port));
  let silentUntil: number | undefined;
  outside.index.manners = {
    bytesPerSecond: BYTES_PER_SECOND,
    fault(path) {
      if (!wishes.stall || !path.includes('/torch-')) return undefined;
      silentUntil ??= Date.now() + SILENCE_MS;
      return Date.now() < silentUntil ? 'stalls' : undefined;
    },
  };

  const { script, env } = packageApplication(folder, outside);
  const hub = await Hub.open();
  hub.seconds = MODEL_SECONDS;
  env['HF_ENDPOINT'] = hub.url;
  const path = process.env['PATH'] ?? '';
  const places = path.split(delimiter);
  // A real uv on this machine could do nothing with made-up packages.
  if ((await Promise.all(places.map((place) => isProgram(join(place, 'uv'))))).includes(true)) {
    env['PATH'] = dirname(outside.uv) + delimiter + path;
  }
  if (wishes.proxy) {
    const proxy = await startProxy('ondrelle:loopback');
    env['HTTPS_PROXY'] = `http://ondrelle:loopback@127.0.0.1:${proxy.port}`;
  }
  if (wishes.offline) {
    hub.close();
    await outside.index.close();
  }
  if (wishes.distrust) for (const name of Object.keys(outside.env)) delete env[name];
  return { script, env: { ...env, HOME: home } };
}
