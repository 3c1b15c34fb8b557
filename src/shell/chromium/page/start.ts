import type { FromPage, Letter, PageSettings, ToPage } from '#shared/utils/bridge-messages.ts';
import { failureFrom } from '#shared/utils/known-failure.ts';
import { pack, unpack } from '#shared/utils/packed-values.ts';
import { swallowBrowserHabits } from './browser-habits.ts';
import { watchDragRegions } from './drag-region.ts';
import { siteViewer } from './site-view.ts';

function freezeWhole<Value extends object>(value: Value): Value {
  for (const part of Object.values(value)) if (part !== null && typeof part === 'object') freezeWhole(part);
  return Object.freeze(value);
}

/** Undefined where there is no bridge: in frames, and in pages that are not the application's own. */
export function startPage(settings: PageSettings): PageTransport | undefined {
  const { door, parcelsPath, waitingPage, constants } = settings;
  if (window !== window.top) return undefined;
  const globals = window as unknown as Record<string, unknown>;
  const post = globals[door] as (message: string) => void;
  const tell = (message: FromPage) => post(JSON.stringify(message));
  swallowBrowserHabits(constants.dev, (url) => tell({ kind: 'open', url }));
  // The browser asks before it closes such a page; the host hears the question and decides. The document that only waits
  // closes without: a close that is being asked about while the page takes its place is lost, with every later one.
  if (location.href !== waitingPage) addEventListener('beforeunload', (event) => event.preventDefault());
  // Of the origin that the browser grants, not of the address: a document in a sandbox has none.
  if (window.origin !== settings.origin) return undefined;

  watchDragRegions(() => tell({ kind: 'drag' }));
  const tellFocus = () => tell({ kind: 'focus', on: document.hasFocus() });
  for (const change of ['focus', 'blur']) addEventListener(change, tellFocus);
  tellFocus();

  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  const subscribers = new Map<string, Set<{ call: (...payload: unknown[]) => void }>>();
  let calls = 0;
  let pushes = Promise.resolve();

  const write = async (args: unknown[]): Promise<Letter> => {
    const { json, bytes } = pack(args);
    const parcels = bytes.map(() => crypto.randomUUID());
    const upload = async (part: Uint8Array<ArrayBuffer>, at: number) => {
      const { ok } = await fetch(parcelsPath + parcels[at], { method: 'POST', body: new Blob([part]) });
      if (!ok) throw new Error('The data did not reach the application');
    };
    await Promise.all(bytes.map(upload));
    return { values: json, parcels };
  };
  const read = async ({ values, parcels }: Letter): Promise<unknown> => {
    const download = async (id: string) => {
      const answer = await fetch(parcelsPath + id);
      if (!answer.ok) throw new Error('The data did not reach the page');
      return new Uint8Array(await answer.arrayBuffer());
    };
    return unpack({ json: values, bytes: await Promise.all(parcels.map(download)) });
  };

  const deliver = async (push: ToPage & { kind: 'push' }): Promise<void> => {
    const payload = (await read(push)) as unknown[];
    for (const { call } of subscribers.get(push.channel) ?? []) {
      try {
        call(...payload);
      } catch (error) {
        reportError(error);
      }
    }
  };
  const viewSite = siteViewer((input) => tell({ kind: 'view', input }));
  const receive = (message: ToPage): void => {
    if (message.kind === 'view') return viewSite(message.order);
    if (message.kind === 'push') {
      // One after the other, so that a push with bytes is not overtaken.
      pushes = pushes.then(() => deliver(message)).catch(reportError);
      return;
    }
    const call = waiting.get(message.call);
    if (!call) return;
    waiting.delete(message.call);
    if (message.kind === 'failure') call.reject(failureFrom(message.message, message.reason));
    else read(message).then(call.resolve, call.reject);
  };
  delete globals[door];
  Object.defineProperty(window, door, { value: receive });

  return {
    constants,
    async invoke(channel, ...args) {
      const letter = await write(args);
      const call = ++calls;
      return new Promise((resolve, reject) => {
        waiting.set(call, { resolve, reject });
        tell({ kind: 'invoke', call, channel, ...letter });
      });
    },
    send(channel, ...args) {
      write(args).then((letter) => tell({ kind: 'send', channel, ...letter }), reportError);
    },
    on(channel, call) {
      const entry = { call };
      const all = subscribers.get(channel) ?? new Set();
      subscribers.set(channel, all.add(entry));
      return () => void all.delete(entry);
    },
    expose(name, value) {
      Object.defineProperty(window, name, { value: freezeWhole(value), enumerable: true });
    },
  };
}
