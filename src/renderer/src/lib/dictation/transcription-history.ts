import * as v from 'valibot';
import { dictationSeparator, trimBlanks } from '#shared/utils/capture-protocol.ts';
import { ifSound, soundEntries, usually, growing } from '#shared/utils/stored.ts';
import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import { localStore } from '../storage/local-store.ts';
import { onStorageKey } from '../storage/on-storage-key.ts';
import type { StoredKey } from '../storage/stored-keys.ts';

export const TRANSCRIPTIONS_KEY = 'kstr_transcriptions' satisfies StoredKey;
export const TRANSCRIPTION_EVENT = 'kstr:transcription-added';
/** Of what was typed elsewhere. */
const MAX_TYPED = 200;

export interface NewTranscript extends TranscriptionResult {
  /** Its words went into another program: it may give way to newer entries. */
  typed?: true;
  /** They only showed while somebody spoke. */
  unsettled?: true;
}

const text = usually(v.string(), '');
const seconds = usually(v.number(), 0);

/** Older versions left out fields. */
const entry = growing({
  id: ifSound(v.number()),
  text,
  refined_text: ifSound(v.string()),
  language: usually(v.string(), 'unknown'),
  duration_s: seconds,
  segments: soundEntries(growing({ start: seconds, end: seconds, text: v.string(), speaker: ifSound(v.string()) })),
  speakers: ifSound(v.array(v.string())),
  /** ISO 8601, in UTC. */
  timestamp: text,
  typed: ifSound(v.literal(true)),
  rough: ifSound(v.boolean()),
  /** Its last words, which only showed while somebody spoke: others are to take their place. */
  unsettled: ifSound(v.string()),
});
const history = v.pipe(v.array(v.unknown(), 'Invalid transcription history'), soundEntries(entry));

export interface TranscriptionEntry extends v.InferOutput<typeof entry> {
  /** In milliseconds, always rising; a small number where an older version gave none of its own. */
  id: number;
}

const parseList = (stored: string | null) => v.parse(history, JSON.parse(stored || '[]'));

/**
 * Older versions also gave an id twice, or none. As entries are removed by it, each gets one of its own here: the same with
 * every reading, until the next change stores it.
 */
function readEntries(): TranscriptionEntry[] {
  const stored = parseList(localStore.getItem(TRANSCRIPTIONS_KEY));
  const known = new Set(stored.map(({ id }) => id));
  const given = new Set<number>();
  let free = 0;
  return stored.map(({ id, ...others }) => {
    let own = id;
    if (own === undefined || given.has(own)) {
      do free++;
      while (known.has(free));
      own = free;
    }
    given.add(own);
    return { ...others, id: own };
  });
}

/** Newest first. */
export function loadTranscriptions(): TranscriptionEntry[] {
  try {
    return readEntries();
  } catch {
    return [];
  }
}

/** Rises even when results come in the same millisecond or the clock was set back: entries are deleted by it. */
export function nextTranscriptionId(entries: readonly { id?: unknown }[]): number {
  const ids = entries.map(({ id }) => id).filter((id) => Number.isFinite(id)) as number[];
  return ids.reduce((next, id) => Math.max(next, Math.floor(id) + 1), Date.now());
}

const announce = (detail?: TranscriptionEntry) =>
  window.dispatchEvent(new CustomEvent(TRANSCRIPTION_EVENT, { detail }));

/** What is in the history's place but isn't one, such as that of a newer version, is about to be written over. */
function keepUnreadable(): void {
  const stored = localStore.getItem(TRANSCRIPTIONS_KEY);
  try {
    parseList(stored);
  } catch {
    moveAside(stored!);
  }
}

/** There may be no room for it twice. */
function moveAside(unreadable: string): void {
  try {
    localStore.setShared(TRANSCRIPTIONS_KEY, '[]');
    localStore.setShared('ondrelle.transcriptions.unreadable', unreadable);
  } catch (error) {
    localStore.setShared(TRANSCRIPTIONS_KEY, unreadable);
    throw error;
  }
}

function write(entries: readonly TranscriptionEntry[], changed: TranscriptionEntry): TranscriptionEntry {
  localStore.setShared(TRANSCRIPTIONS_KEY, JSON.stringify(entries));
  announce(changed);
  return changed;
}

const replaceEntry = (entries: readonly TranscriptionEntry[], changed: TranscriptionEntry) =>
  write(
    entries.map((one) => (one.id === changed.id ? changed : one)),
    changed,
  );

/** Drops the oldest of what was typed elsewhere. Anything else may exist only here, and goes when somebody deletes it. */
function withoutOldTyped(entries: readonly TranscriptionEntry[]): TranscriptionEntry[] {
  let typed = 0;
  return entries.filter((entry) => !entry.typed || entry.unsettled || ++typed <= MAX_TYPED);
}

/** Fails when the storage has no room for it. */
export function addTranscription(result: NewTranscript): TranscriptionEntry {
  keepUnreadable();
  const entries = loadTranscriptions();
  const { text, refined_text, language, duration_s, segments, speakers, typed, rough, unsettled } = result;
  const entry: TranscriptionEntry = {
    id: nextTranscriptionId(entries),
    text: text ?? '',
    language: language || 'unknown',
    duration_s: duration_s ?? 0,
    segments: segments ?? [],
    timestamp: new Date().toISOString(),
    ...(speakers?.length && { speakers }),
    ...(refined_text && { refined_text }),
    ...(typed && { typed }),
    ...(rough && { rough }),
    ...(unsettled && text && { unsettled: text }),
  };
  return write(withoutOldTyped([entry, ...entries]), entry);
}

const append = (text: string, more: string) => text + dictationSeparator(text, trimBlanks(more)) + trimBlanks(more);

/**
 * Puts an entry with what was said next in the place of the one that stands there; one that somebody has removed meanwhile
 * begins anew. Fails like `addTranscription`.
 */
export function extendTranscription(entry: TranscriptionEntry, next: NewTranscript): TranscriptionEntry {
  const entries = loadTranscriptions();
  if (!entries.some(({ id }) => id === entry.id)) return addTranscription(next);
  const { text = '', refined_text, language, duration_s = 0, segments = [] } = next;
  const last = entry.segments.at(-1)?.end ?? 0;
  // Each connection counts its seconds from its own beginning.
  const shift = (segments[0]?.start ?? last) < last ? last : 0;
  const changed: TranscriptionEntry = {
    ...entry,
    text: append(entry.text, text),
    language: entry.language === 'unknown' ? language || 'unknown' : entry.language,
    duration_s: entry.duration_s + duration_s,
    segments: [
      ...entry.segments,
      ...segments.map((one) => ({ ...one, start: one.start + shift, end: one.end + shift })),
    ],
  };
  if (next.rough) changed.rough = true;
  if (next.unsettled) changed.unsettled = trimBlanks(text);
  if (entry.refined_text || refined_text)
    changed.refined_text = append(entry.refined_text ?? entry.text, refined_text || text);
  return replaceEntry(entries, changed);
}

/** An entry without the words that others are to take the place of. */
export function settledPart({ unsettled, ...entry }: TranscriptionEntry): TranscriptionEntry {
  if (!unsettled) return entry;
  const cut = (text: string) => (text.endsWith(unsettled) ? text.slice(0, -unsettled.length).replace(/ $/, '') : text);
  return { ...entry, text: cut(entry.text), ...(entry.refined_text && { refined_text: cut(entry.refined_text) }) };
}

/** Others have taken the place of an entry's unsettled words, wherever they stand. */
export function dropUnsettled(id: number): void {
  const entries = loadTranscriptions();
  const entry = entries.find((one) => one.id === id);
  if (!entry?.unsettled) return;
  const settled = settledPart(entry);
  if (settled.text) replaceEntry(entries, settled);
  else removeTranscription(id);
}

/** Fails, and removes nothing, when the history can't be read or written. */
export function removeTranscription(id: number): void {
  const kept = readEntries().filter((entry) => entry.id !== id);
  localStore.setShared(TRANSCRIPTIONS_KEY, JSON.stringify(kept));
  announce();
}

export function clearTranscriptions(): void {
  keepUnreadable();
  localStore.setShared(TRANSCRIPTIONS_KEY, '[]');
  announce();
}

/** Calls back with the list whenever this window or another one has changed it. Returns the way to stop. */
export function subscribeTranscriptions(listener: (entries: TranscriptionEntry[]) => void): () => void {
  const tell = () => listener(loadTranscriptions());
  const stopFollowing = onStorageKey(TRANSCRIPTIONS_KEY, tell);
  window.addEventListener(TRANSCRIPTION_EVENT, tell);
  return () => {
    stopFollowing();
    window.removeEventListener(TRANSCRIPTION_EVENT, tell);
  };
}
