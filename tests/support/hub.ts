import { createHash } from 'node:crypto';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setTimeout as wait } from 'node:timers/promises';
import { filesOf, type Model, MODELS } from '#speech/models/catalogue.ts';
import { layToyModel } from './toy-listeners.ts';

/** What the hub does wrong with one repository. */
interface Fault {
  status?: number;
  headers?: Record<string, string>;
  /** Every connection breaks after so many bytes of a large file. */
  cutAfter?: number;
  /** Nothing more comes after so many bytes of a large file; with 0 not even an answer. */
  silentAfter?: number;
  damaged?: true;
}

interface Repository {
  files: Record<string, Buffer>;
  gated: boolean;
}

const PACE_MS = 20;
const PER_PAGE = 2;
const isLarge = (path: string) => /\.(onnx|bin)$/.test(path);
const digest = (kind: 'sha1' | 'sha256', ...pieces: (string | Buffer)[]) => {
  const hash = createHash(kind);
  for (const piece of pieces) hash.update(piece);
  return hash.digest('hex');
};
const isToken = ({ headers: { authorization = '' } }: IncomingMessage) => /^Bearer hf_\w{8,}$/.test(authorization);

async function listen(server: Server) {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  server.unref();
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

/**
 * A hub for models on this machine, which speaks as the one that everybody knows: lists in pages, small files by what Git
 * calls them, large ones by their SHA-256 and from another server, accounts, and models that one has to ask for.
 */
export class Hub {
  url = '';
  /** Where large files come from. */
  store = '';
  /** How long a large file takes. */
  seconds = 0;
  readonly faults: Record<string, Fault> = {};
  /** Who has asked for what, at both servers. */
  readonly asked: { address: string; headers: IncomingMessage['headers'] }[] = [];
  readonly #repositories = new Map<string, Repository>();
  readonly #granted = new Set<string>();
  /** The latest commit of each repository. */
  revision = 'c0ffee'.padEnd(40, '0');
  /** Commits that are gone. */
  readonly dropped = new Set<string>();
  readonly #servers = [
    this.#serve((request, response) => this.#answer(request, response)),
    this.#serve((request, response) => this.#send(request, response)),
  ] as const;

  /** With small models of the real names and forms. */
  static async open(): Promise<Hub> {
    const hub = new Hub();
    [hub.url, hub.store] = await Promise.all([listen(hub.#servers[0]), listen(hub.#servers[1])]);
    const folder = await mkdtemp(join(tmpdir(), 'ondrelle-hub-'));
    for (const model of MODELS.filter(({ listener }) => listener)) {
      await layToyModel(folder, model.repo_id);
      const read = filesOf(model).map(async (name) => [
        name,
        await readFile(join(folder, 'models', model.repo_id, name)),
      ]);
      hub.lay(model, Object.fromEntries(await Promise.all(read)) as Record<string, Buffer>);
    }
    await rm(folder, { recursive: true });
    return hub;
  }

  lay({ source, gated }: Model, files: Record<string, Buffer>) {
    this.#repositories.set(source!.repository, {
      files: { 'README.md': Buffer.from('Read me.'), ...files },
      gated: gated === true,
    });
  }

  close() {
    for (const server of this.#servers) {
      server.close();
      server.closeAllConnections();
    }
  }

  #serve(answer: (request: IncomingMessage, response: ServerResponse) => Promise<void> | void) {
    return createServer((request, response) => {
      this.asked.push({ address: `http://${request.headers.host}${request.url}`, headers: request.headers });
      Promise.resolve(answer(request, response)).catch(() => response.destroy());
    });
  }

  #answer(request: IncomingMessage, response: ServerResponse) {
    const { pathname, searchParams } = new URL(decodeURIComponent(request.url ?? '/'), this.url);
    const json = (status: number, value: object, headers = {}) =>
      void response.writeHead(status, { 'content-type': 'application/json', ...headers }).end(JSON.stringify(value));
    const refuse = (status: number, code: string) => json(status, { error: code }, { 'x-error-code': code });
    if (pathname === '/api/whoami-v2')
      return isToken(request) ? json(200, { type: 'user', name: 'practice-account' }) : json(401, {});

    const [, listed, id = '', what, revision, path = ''] =
      /^\/(api\/models\/)?([^/]+\/[^/]+)(?:\/(revision|tree|resolve)\/([^/]+)(?:\/(.+))?)?$/.exec(pathname) ?? [];
    const repository = this.#repositories.get(id);
    if (!repository) return refuse(401, 'RepoNotFound');
    const { files, gated } = repository;
    const { status, headers, silentAfter } = this.faults[id] ?? {};
    if (silentAfter === 0) return undefined;
    if (status) return json(status, { error: 'As ordered' }, headers);
    if (what === 'revision') return json(200, { id, sha: this.revision });
    if (listed && what === 'tree') {
      const at = Number(searchParams.get('cursor') ?? 0);
      const next = `${this.url}/api/models/${id}/tree/${revision}?recursive=true&cursor=${at + PER_PAGE}`;
      const page = entriesOf(files);
      return json(200, page.slice(at, at + PER_PAGE), at + PER_PAGE < page.length && { link: `<${next}>; rel="next"` });
    }
    if (what !== 'resolve') return this.#page(id, gated, request, response);
    if (this.dropped.has(revision!)) return refuse(404, 'RevisionNotFound');
    const content = files[path];
    if (!content) return refuse(404, 'EntryNotFound');
    if (gated && !(isToken(request) && this.#granted.has(id))) return refuse(isToken(request) ? 403 : 401, 'GatedRepo');
    if (isLarge(path)) return void response.writeHead(302, { location: `${this.store}/${id}?file=${path}` }).end();
    return void response.end(content);
  }

  async #send({ url = '', headers: { range = '' } }: IncomingMessage, response: ServerResponse) {
    const { pathname, searchParams } = new URL(url, this.store);
    const id = pathname.slice(1);
    const content = this.#repositories.get(id)!.files[searchParams.get('file')!]!;
    const start = Number(/^bytes=(\d+)-/.exec(range)?.[1] ?? 0);
    response.writeHead(range ? 206 : 200, {
      'content-length': content.length - start,
      ...(range && { 'content-range': `bytes ${start}-${content.length - 1}/${content.length}` }),
    });
    await pipeline(Readable.from(this.#paced(id, content, start)), response);
  }

  /** As a line from far away brings it: bit by bit, and not always to the end. */
  async *#paced(id: string, content: Buffer, start: number) {
    const { cutAfter = Infinity, silentAfter = Infinity, damaged } = this.faults[id] ?? {};
    for (let at = start; at < content.length;) {
      if (at - start >= cutAfter) throw new Error('The line drops');
      if (at - start >= silentAfter) await new Promise(() => {});
      const step = Math.ceil((content.length * PACE_MS) / 1000 / Math.max(this.seconds, PACE_MS / 1000));
      const piece = content.subarray(at, at + Math.min(step, cutAfter, silentAfter));
      yield damaged ? Buffer.alloc(piece.length) : piece;
      at += piece.length;
      if (this.seconds > 0) await wait(PACE_MS);
    }
  }

  /** Where people ask for a model that isn't for everybody. */
  #page(id: string, gated: boolean, { method }: IncomingMessage, response: ServerResponse) {
    if (method === 'POST') this.#granted.add(id);
    const state =
      !gated || this.#granted.has(id)
        ? '<p>Your account may download this model.</p>'
        : '<form method="post"><button>Ask for access</button></form>';
    response.writeHead(200, { 'content-type': 'text/html' }).end(`<!doctype html><title>${id}</title>${state}`);
  }
}

function entriesOf(files: Record<string, Buffer>) {
  const folders = new Set(Object.keys(files).flatMap((path) => (path.includes('/') ? [path.split('/', 1)[0]] : [])));
  return [
    ...[...folders].map((path) => ({ type: 'directory', oid: digest('sha1', path!), size: 0, path })),
    ...Object.entries(files).map(([path, content]) => ({
      type: 'file',
      size: content.length,
      path,
      // Of a large file Git knows only a note that points to it.
      oid: digest('sha1', `blob ${content.length}\0`, isLarge(path) ? 'a note' : content),
      ...(isLarge(path) && { lfs: { oid: digest('sha256', content), size: content.length, pointerSize: 134 } }),
    })),
  ];
}
