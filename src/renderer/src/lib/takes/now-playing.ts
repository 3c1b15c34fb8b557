import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { PlainKey } from '#page/i18n/index.ts';

const KIND_LABELS = {
  clone: 'nav.clone',
  design: 'nav.design',
  convert: 'player.kind_convert',
  dub: 'nav.dub',
  audiobook: 'projects.audiobook',
  story: 'projects.story',
  audio: 'player.generated_audio',
} as const satisfies Record<string, PlainKey>;

export type PlaybackKind = keyof typeof KIND_LABELS;

export const playbackKindLabelKey = (kind: string): PlainKey =>
  Object.hasOwn(KIND_LABELS, kind) ? KIND_LABELS[kind as PlaybackKind] : KIND_LABELS.audio;

/** An unknown mode does not claim a workspace that the take didn't come from. */
export function takePlaybackKind(mode: string | null | undefined): PlaybackKind {
  if (!mode) return 'clone';
  return mode === 'clone' || mode === 'design' || mode === 'convert' ? mode : 'audio';
}

export interface DockClip {
  src: string;
  /** Names the same item in every list; see `takeSource`. */
  source: string;
  title: string;
  kind: PlaybackKind;
  duration?: number | null | undefined;
}
export interface NowPlayingClip extends DockClip {
  /** Grows with every clip sent to the dock, so that the same one starts again. */
  nonce: number;
}

const store = createStore<NowPlayingClip | null>(() => null);

export const useNowPlaying = (): NowPlayingClip | null => useStore(store);

export const playInDock = (clip: DockClip): void =>
  store.setState({ ...clip, nonce: (store.getState()?.nonce ?? 0) + 1 }, true);

export const closeDock = (): void => store.setState(null, true);

const TAKE_SOURCE = 'take-';
export const takeSource = (id: string): string => `${TAKE_SOURCE}${id}`;

/** For a clip whose file is gone. */
export function closeDockOf(source: string): void {
  if (store.getState()?.source === source) closeDock();
}

/** For a take that was deleted; without an id, for all of them. */
export function closeDockOfTake(id = ''): void {
  if (id) closeDockOf(takeSource(id));
  else if (store.getState()?.source.startsWith(TAKE_SOURCE)) closeDock();
}

/** The dock's own player is another than one beside the item. */
export const dockSource = (source: string): string => `dock:${source}`;

export const isClipPlaying = (active: string | null, source: string): boolean =>
  active === source || active === dockSource(source);
