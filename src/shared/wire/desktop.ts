import type { Reason } from './reason.ts';

/** Dictation into other programs, watched folders, and the browser inside the window. */

export interface ShortcutState {
  accelerator: string;
  /** In milliseconds since the epoch; absent while it is the usual one. */
  chosenAt?: number;
  active: boolean;
  error?: string;
  /** Of the error, if the page knows it. */
  reason?: Reason | undefined;
}
export interface CaptureEvent {
  session: number;
  /** "end" stops it, too, and leaves nobody time to read what became of it: the application quits. */
  action: 'start' | 'stop' | 'end' | 'cancel';
}
/** Somebody wanted to dictate, and it could not even begin. */
export interface CaptureRefusal {
  action: 'refuse';
  error: string;
  /** Of the error, if the page knows it. */
  reason?: Reason | undefined;
}

export interface WatchSelection {
  token: string;
  path: string;
}
export interface WatchEntry {
  name: string;
  size: number;
  mtime: number;
}

export interface SiteBrowserState {
  url: string;
  title: string;
  loading: boolean;
  canGoBack: boolean;
  canGoForward: boolean;
  error: string;
}
export interface InstalledBrowser {
  id: string;
  name: string;
}
