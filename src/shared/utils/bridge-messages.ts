/** Values of a bridge call; their bytes are left and fetched apart, under these names. */
export interface Letter {
  values: unknown;
  parcels: string[];
}

export type FromPage =
  | ({ kind: 'invoke'; call: number; channel: string } & Letter)
  | ({ kind: 'send'; channel: string } & Letter)
  /** The page asked for a window of its own. */
  | { kind: 'open'; url: string };

export type ToPage =
  | ({ kind: 'answer'; call: number } & Letter)
  | { kind: 'failure'; call: number; message: string }
  | ({ kind: 'push'; channel: string } & Letter);

export interface PageSettings {
  origin: string;
  /** Name of the function through which messages leave the page, and then of the one that takes them in. */
  door: string;
  /** Where bytes are left and fetched. */
  parcelsPath: string;
  constants: { version: string; platform: string; dev: boolean };
}
