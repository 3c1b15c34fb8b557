import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { PanelView } from '#page/components/workspace/panel-tabs.tsx';
import { ORIGINAL } from '#page/lib/dubbing/export-preferences.ts';
import { revokeObjectUrl } from '#page/lib/files/object-url.ts';

export interface LineClip {
  lineId: string;
  url: string;
}

/** What one visit of the page remembers. The next one begins anew, but for the place among the lines. */
export interface DubView {
  track: string;
  /** The line that the person is at. */
  current: string | null;
  /** Those that are changed together. */
  checked: ReadonlySet<string>;
  /** Whose options are open. */
  expanded: string | null;
  /** Whose words are being written. */
  editing: string | null;
  /** Grows whenever the caret is put somewhere by other means than the person's. */
  placed: number;
  /** One line, spoken by itself. */
  clip: LineClip | null;
  /** The line that is being spoken for that. */
  speaking: string | null;
  /** The tool that stands above the lines. */
  panel: 'pasted' | 'glossary' | null;
  /** What the panel beside the lines shows. */
  sidebar: PanelView;
  sidebarFolded: boolean;
  /** A dub is being listened to and compared with its lines. */
  verifying: boolean;
  /** The line in the middle of those that showed when the page was left. */
  place: { jobId: string | null; lineId: string } | null;
  /** The file that was chosen last. It stays at hand, in case it has to be sent once more. */
  file: File | null;
}

const fresh: DubView = {
  track: ORIGINAL,
  current: null,
  checked: new Set(),
  expanded: null,
  editing: null,
  placed: 0,
  clip: null,
  speaking: null,
  panel: null,
  sidebar: 'controls',
  sidebarFolded: false,
  verifying: false,
  place: null,
  file: null,
};

export const dubView = createStore<DubView>(() => fresh);

export const useDubView = <Part>(select: (view: DubView) => Part): Part => useStore(dubView, select);

/** Where the caret stood last in each line. */
const carets = new Map<string, number>();
export const rememberCaret = (lineId: string, offset: number): void => void carets.set(lineId, offset);
export const caretOf = (lineId: string): number | undefined => carets.get(lineId);

export function resetView(): void {
  carets.clear();
  revokeObjectUrl(dubView.getState().clip?.url);
  dubView.setState(({ file, place, current }) => ({ ...fresh, file, place, current }), true);
}

export const setCurrent = (current: string | null): void => {
  if (dubView.getState().current !== current) dubView.setState({ current });
};

/** Opens a line's words for writing, with the caret at this place. */
export function writeLine(lineId: string, caret?: number): void {
  if (caret !== undefined) rememberCaret(lineId, caret);
  dubView.setState(({ placed }) => ({ current: lineId, editing: lineId, placed: placed + 1 }));
}

export const stopWriting = (lineId: string): void => {
  if (dubView.getState().editing === lineId) dubView.setState({ editing: null });
};

export function toggleChecked(lineId: string): void {
  const checked = new Set(dubView.getState().checked);
  if (!checked.delete(lineId)) checked.add(lineId);
  dubView.setState({ checked });
}

export const toggleOptions = (lineId: string): void =>
  dubView.setState(({ expanded }) => ({ expanded: expanded === lineId ? null : lineId }));

/** One tool at a time. */
export const togglePanel = (panel: DubView['panel']): void =>
  dubView.setState((view) => ({ panel: view.panel === panel ? null : panel }));

/** Lines that are gone are neither current nor checked. */
export function forgetLines(lines: readonly { id: string }[]): void {
  const { checked, current } = dubView.getState();
  if (checked.size > 0) {
    const left = new Set(lines.flatMap(({ id }) => (checked.has(id) ? id : [])));
    if (left.size < checked.size) dubView.setState({ checked: left });
  }
  if (current !== null && !lines.some(({ id }) => id === current)) dubView.setState({ current: null });
}

export function setClip(clip: LineClip | null): void {
  revokeObjectUrl(dubView.getState().clip?.url ?? null);
  dubView.setState({ clip });
}
