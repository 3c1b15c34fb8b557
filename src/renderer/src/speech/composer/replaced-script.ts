import * as v from 'valibot';
import { useStore } from 'zustand';
import { cloneSettingsStore, patchCloneSettings, soundCloneSettings } from '#page/lib/clone-settings.ts';
import { draftStore } from '#page/lib/storage/draft-store.ts';
import { writeDraft } from '#page/lib/storage/local-store.ts';
import { clipsAside, referenceStore, setClipAside, takeUpClip } from '#page/lib/voices/reference-clip.ts';
import { ifSound, readSound, soundEntries } from '#shared/utils/stored.ts';

const replacedScript = v.object({
  /** The script, and whatever else went with it. */
  before: v.pipe(
    v.looseObject({ text: v.string() }),
    v.transform(({ text, ...settings }) => ({ ...soundCloneSettings(settings), text })),
  ),
  after: v.string(),
  /** The unsaved clip that spoke until then; null: a saved voice did. Absent: the voice has stayed. */
  clip: ifSound(v.nullable(v.string())),
});
type ReplacedScript = v.InferOutput<typeof replacedScript>;
const kept = v.object({ scripts: soundEntries(replacedScript) });

const MOST = 10;

/** Each gave way to the next; the last one to the script that stands there now, unless that has been changed. */
const store = draftStore<readonly ReplacedScript[]>('replaced-scripts', (stored) => readSound(kept, stored).scripts);

function keep(scripts: readonly ReplacedScript[]): void {
  store.setState(scripts, true);
  writeDraft('replaced-scripts', scripts.length > 0 ? { scripts } : null);
}

/** The oldest is what somebody has written themselves: it stays, and what came right after it goes. */
function withoutSecond([first, second, ...rest]: readonly ReplacedScript[]): readonly ReplacedScript[] {
  if (!first || !second) return [];
  return [{ ...second, ...first, before: { ...second.before, ...first.before }, after: second.after }, ...rest];
}

/** The whole script gave way to another: one press takes that back for as long as the new one stands untouched. */
export function noteReplacedScript(replaced: ReplacedScript): void {
  const earlier = store.getState();
  const scripts = earlier.at(-1)?.after === replaced.before.text ? [...earlier, replaced] : [replaced];
  keep(scripts.length > MOST ? withoutSecond(scripts) : scripts);
}

function restoreLast(): void {
  const scripts = store.getState();
  const { before, clip } = scripts.at(-1)!;
  keep(scripts.slice(0, -1));
  const aside = clipsAside().find(({ id }) => id === clip);
  if (clip === null) setClipAside();
  else if (aside) takeUpClip(aside);
  const { selectedProfileId, refText, instruct } = cloneSettingsStore.getState();
  // Where another clip has taken its place, that one goes on speaking.
  const own = clip && referenceStore.getState().id !== clip ? { selectedProfileId, refText, instruct } : {};
  patchCloneSettings({ ...before, ...own });
}

/** What the script was before, when it has been replaced and not touched since. */
export function scriptBefore(): string | undefined {
  const replaced = store.getState().at(-1);
  return replaced?.after === cloneSettingsStore.getState().text ? replaced.before.text : undefined;
}

/** The field's own history has brought back a text: when that was the replaced script, what went with it follows. */
export function restoreWithScript(text: string): void {
  if (scriptBefore() === text) restoreLast();
}

/** `keepsScript`: only the voice gave way, with what was typed about it. */
export function useUndoReplacing(): { undo: () => void; keepsScript: boolean } | undefined {
  const last = useStore(store, (scripts) => scripts.at(-1));
  const untouched = useStore(cloneSettingsStore, ({ text }) => text === last?.after);
  return last && untouched ? { undo: restoreLast, keepsScript: last.before.text === last.after } : undefined;
}
