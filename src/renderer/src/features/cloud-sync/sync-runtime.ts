import { ApiError } from '#page/lib/api/api-error.ts';
import type { apiJson } from '#page/lib/api/client.ts';
import { writtenAt } from '#page/lib/storage/local-store.ts';
import type { StoredKey } from '#page/lib/storage/stored-keys.ts';
import { installSyncedStorage } from '#page/lib/storage/synced-storage.ts';
import * as syncRoutes from '#shared/wire/routes/cloud-sync.ts';
import { keepAgreement, readAgreement, UNSENT } from './agreement.ts';
import { createOutbox, type LocalChange } from './outbox.ts';
import { shareShortcut, type ShortcutHost } from './shared-shortcut.ts';

/** The dictation key goes under this name, as if it lay in local storage. */
const SHORTCUT_KEY = 'ondrelle.shortcut.dictation';
const INTERVAL_MS = 3000;
/** What is sent sooner after its change counts as changed now. */
const PROMPT_MS = 2000;

interface RuntimeParts {
  api: typeof apiJson;
  /** Absent outside the application. */
  capture?: ShortcutHost | undefined;
  /** What the backend is called among the person's devices. */
  device?: string;
  intervalMs?: number;
}

/**
 * Carries what changes in this page to the backend, and what other devices have changed into the page, until it is told
 * to stop. Ends when each knows what the other has.
 */
export async function startCloudSyncRuntime({
  api,
  capture,
  device = '',
  intervalMs = INTERVAL_MS,
}: RuntimeParts): Promise<() => void> {
  const { keys, raw, partial } = await api(syncRoutes.keys);
  const storedKeys = keys.filter((key) => key !== SHORTCUT_KEY) as StoredKey[];
  const before = readAgreement(device);
  const shortcut = capture && keys.includes(SHORTCUT_KEY) ? shareShortcut(capture, before?.shortcut) : undefined;
  let seq = 0;
  let stopped = false;
  let ticking = false;
  let hasMet = false;
  const changedLately = new Set<string>();
  /** Up to which number the page has heard of a key, where that is further than `seq`. */
  const heard = new Map<string, number>();
  const seenOf = (key: string) => Math.max(seq || (before?.seq ?? 0), heard.get(key) ?? 0);

  const outbox = createOutbox(async (key, { value, madeAt, seenSeq }: LocalChange) => {
    if (stopped) throw new Error('Sync was switched off');
    const age = Date.now() - madeAt;
    const json = { key, value, seen_seq: seenSeq, age_ms: age > PROMPT_MS ? age : undefined };
    await api(syncRoutes.tell, { json }).catch((error: unknown) => {
      // A refusal is an answer, too: another device knew better.
      if (!(error instanceof ApiError && error.status >= 400 && error.status < 500)) throw error;
    });
  });

  function post(key: string, value: unknown, madeAt = Date.now()): Promise<void> {
    changedLately.add(key);
    outbox.put(key, { value, madeAt, seenSeq: seenOf(key) });
    return outbox.flush();
  }

  const storage = installSyncedStorage({
    keys: storedKeys,
    rawKeys: raw,
    partialKeys: partial,
    post,
  });

  /** What was changed while nobody listened is sent as of then, or the first answer would overwrite it. */
  async function catchUp(): Promise<void> {
    if (!before) return;
    for (const key of storedKeys) {
      const [known, value] = [before.written[key], storage.read(key)];
      if (known !== undefined && known !== writtenAt(key) && value !== undefined)
        await post(key, value, writtenAt(key));
    }
    await tellShortcut();
  }

  async function tellShortcut(): Promise<void> {
    const chosen = await shortcut?.changed();
    if (chosen && !stopped) await post(SHORTCUT_KEY, chosen.accelerator, chosen.chosenAt);
  }

  /** Whether there was an answer. */
  async function pull(): Promise<boolean> {
    changedLately.clear();
    const answer = await api(syncRoutes.news, { query: { since: seq } }).catch(() => undefined);
    if (!answer) return false;
    let isComplete = true;
    for (const { key, value } of answer.values) {
      if (stopped) return false;
      // What was changed here meanwhile is newer than this answer: the next one will know of it.
      if (changedLately.has(key) || outbox.has(key)) {
        isComplete = false;
        continue;
      }
      if (key !== SHORTCUT_KEY) storage.apply(key, value);
      else if (typeof value === 'string') await shortcut?.apply(value);
      heard.set(key, answer.seq);
    }
    if (isComplete) seq = answer.seq;
    return true;
  }

  async function exchange(): Promise<void> {
    await outbox.flush();
    if (hasMet) await tellShortcut();
    if (stopped || !(await pull())) return;
    if (!hasMet) {
      hasMet = true;
      for (const [key, value] of storage.snapshot()) await post(key, value);
      await tellShortcut();
    }
    if (stopped) return;
    const written = storedKeys.map((key) => [key, outbox.has(key) ? UNSENT : writtenAt(key)] as const);
    keepAgreement({ device, seq, shortcut: shortcut?.settled, written: Object.fromEntries(written) });
  }

  async function tick(): Promise<void> {
    // A late answer to an older question would overwrite what has changed since.
    if (ticking || stopped) return;
    ticking = true;
    await exchange().finally(() => (ticking = false));
  }

  const hurry = () => void api(syncRoutes.hurry).catch(() => undefined);

  try {
    await catchUp();
    await tick();
  } catch (error) {
    stopped = true;
    storage.uninstall();
    throw error;
  }
  const timer = setInterval(() => void tick().catch(() => undefined), intervalMs);
  window.addEventListener('focus', hurry);
  return () => {
    stopped = true;
    clearInterval(timer);
    window.removeEventListener('focus', hurry);
    storage.uninstall();
  };
}
