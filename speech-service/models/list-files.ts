import { createHash } from 'node:crypto';
import * as v from 'valibot';
import { readBody } from '#node/http/read-body.ts';
import { soundEntries } from '#shared/utils/stored.ts';
import { ask, askJson } from '../outside/http-client.ts';
import { filesOf, type Model } from './catalogue.ts';
import { DownloadFailure, refuse } from './download-failure.ts';
import { addressOf, type Way } from './fetch-files.ts';
import { sha256Of } from './licences.ts';
import type { Manifest } from './manifest.ts';
import { Patience } from './patience.ts';

const hash = (digits: number) => v.pipe(v.string(), v.regex(new RegExp(`^[\\da-f]{${digits}}$`)));
const commit = v.object({ sha: hash(40) });

/** Of a large file the hub names the SHA-256, of any other one only what Git calls it. */
const listed = v.object({
  path: v.string(),
  size: v.pipe(v.number(), v.safeInteger(), v.minValue(0)),
  oid: hash(40),
  lfs: v.optional(v.object({ oid: hash(64) })),
});
const page = soundEntries(listed);
type Listed = v.InferOutput<typeof listed>;

const MOST_PAGES = 100;
/** What is larger always has its SHA-256. */
const LARGEST_SMALL = 16 * 2 ** 20;

/** What the hub has for a model: its files, where they lie, how long they are, and their SHA-256. */
export async function listFiles(model: Model, way: Way): Promise<Manifest> {
  const patience = new Patience();
  const repository = model.source?.repository ?? '';
  const place = `${way.origin.url}/api/models/${repository}`;
  const askFor = (address: string) =>
    patience.try(way.signal, async () => {
      const answer = await askJson(address, { ...way.asking, signal: way.signal, silenceMs: patience.silenceMs });
      refuse(answer.status, answer.headers, way.origin);
      return answer;
    });

  const revision = model.source?.revision ?? v.parse(commit, (await askFor(`${place}/revision/main`)).value).sha;
  const all: Listed[] = [];
  let next: string | undefined = `${place}/tree/${revision}?recursive=true`;
  for (let pages = 0; next && pages < MOST_PAGES; pages++) {
    const { value, headers } = await askFor(next);
    all.push(...v.parse(page, value));
    next = nextPage(headers['link'], next);
  }

  const find = (name: string) => {
    const file = all.find(({ path }) => path === name) ?? all.find(({ path }) => path.endsWith(`/${name}`));
    if (file) return file;
    throw new DownloadFailure(`${new URL(way.origin.url).host} does not offer ${name} of ${repository}.`);
  };
  const files: Manifest['files'] = [];
  for (const name of filesOf(model)) {
    const { path, size, oid, lfs } = find(name);
    const from = path === name ? undefined : path;
    const file = { path: name, size, ...(from && { from }) };
    files.push({ ...file, sha256: lfs?.oid ?? (await measure({ ...file, oid })) });
  }
  return { revision, files };

  /** A small file comes at once: then it has a SHA-256, too, and no mirror can send another one. */
  function measure({ oid, ...file }: { path: string; from?: string; size: number; oid: string }) {
    return patience.try(way.signal, async () => {
      const answer = await ask(addressOf(way.origin, repository, revision, file), {
        ...way.asking,
        signal: way.signal,
        silenceMs: patience.silenceMs,
      });
      try {
        refuse(answer.statusCode ?? 0, answer.headers, way.origin);
        const content = await readBody(answer, LARGEST_SMALL);
        const named = content && createHash('sha1').update(`blob ${content.length}\0`).update(content).digest('hex');
        if (named !== oid) throw new DownloadFailure(`${file.path} of ${repository} arrived damaged.`);
        return sha256Of(content!);
      } finally {
        answer.destroy();
      }
    });
  }
}

/** Where the list goes on: never at another server, which would be told the user's token. */
function nextPage(link: string | string[] | undefined, here: string) {
  const [, address] = /<([^>]+)>;\s*rel="?next"?/.exec(String(link ?? '')) ?? [];
  const next = address && new URL(address, here);
  return next && next.origin === new URL(here).origin ? next.href : undefined;
}
