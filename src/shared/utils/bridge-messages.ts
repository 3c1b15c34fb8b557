import type { Reason } from '../wire/reason.ts';

/** Values of a bridge call; their bytes are left and fetched apart, under these names. */
export interface Letter {
  values: unknown;
  parcels: string[];
}

export type FromPage =
  | ({ kind: 'invoke'; call: number; channel: string } & Letter)
  | ({ kind: 'send'; channel: string } & Letter)
  /** The page asked for a window of its own. */
  | { kind: 'open'; url: string }
  /** The window goes where the pointer goes, until its button is let go. */
  | { kind: 'drag' }
  /** Whether the keyboard goes to the window, whenever that has changed. */
  | { kind: 'focus'; on: boolean }
  | { kind: 'view'; input: ViewInput };

export type ToPage =
  | ({ kind: 'answer'; call: number } & Letter)
  | { kind: 'failure'; call: number; message: string; reason?: Reason | undefined }
  | ({ kind: 'push'; channel: string } & Letter)
  | { kind: 'view'; order: ViewOrder };

/** Of a website that is shown over a part of the page: what the page draws, in its own pixels. */
export type ViewOrder =
  | { kind: 'place'; bounds: { x: number; y: number; width: number; height: number } }
  | { kind: 'frame'; jpeg: string }
  | { kind: 'cursor'; cursor: string }
  | { kind: 'copied'; text: string }
  | { kind: 'close' };
/** What a person does to it; events are in the words of the browser's debugging protocol. */
export type ViewInput =
  | { kind: 'mouse'; event: { x: number; y: number; [more: string]: unknown } }
  | { kind: 'key'; event: object }
  | { kind: 'text'; text: string }
  | { kind: 'size'; width: number; height: number; scale: number }
  | { kind: 'copy' }
  | { kind: 'escape' };

export interface PageSettings {
  origin: string;
  /** Name of the function through which messages leave the page, and then of the one that takes them in. */
  door: string;
  /** Where bytes are left and fetched. */
  parcelsPath: string;
  /** Address of the document that stands in the first window until the page comes. */
  waitingPage: string;
  constants: { version: string; platform: string; dev: boolean; accountNames: readonly string[] };
}
