import { KnownFailure } from '#shared/utils/known-failure.ts';
import { X11Desktop } from './x11/x11-desktop.ts';

/** Of a text: typed or pasted where it belongs, or only to be found on the clipboard. */
export type Outcome = 'inserted' | 'copied';

/** What the program needs of a system's desktop. Where the words of a dictation go is a `Target`, fixed when it begins. */
export interface Desktop<Target = unknown> {
  /** Null: no shortcut any more. Rejects, and keeps the one before, when the system refuses it. */
  setShortcut(accelerator: string | null): Promise<void>;
  /** The program that has the keyboard now. */
  target(): Promise<Target>;
  /** Somebody may be about to begin a dictation from the tray, which can itself take the keyboard. */
  primeTray(): Promise<void>;
  insert(target: Target, text: string): Promise<Delivery>;
  /** Since the last text was inserted, nobody has pressed anything but the shortcut. */
  isUntouched(): boolean;
  copy(text: string): Promise<void>;
  /** What was copied stays on the clipboard after this program has ended. */
  close(): Promise<void>;
}

/** Where words of a dictation went. Nobody sees it happen, so it has to be told; the words never are. */
export interface Delivery {
  /** The names by which the system knows the program. */
  window: string;
  way: string;
  /** Why they were only copied, unless they were inserted. */
  reason?: string;
}

export type OnShortcut = (pressed: boolean) => void;
export type OpenDesktop = (onShortcut: OnShortcut) => Promise<Desktop>;

/** The only desktop known so far. Others join here. */
export const openDesktop: OpenDesktop = async (onShortcut) => {
  if (process.platform !== 'linux')
    throw new KnownFailure('Dictation into other programs is not available on this system yet', {
      kind: 'dictation_unavailable',
    });
  return X11Desktop.open(onShortcut);
};
