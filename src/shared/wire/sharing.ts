/** With it a device of the network gets in. */
export const PIN_HEADER = 'x-kestrane-pin';

/** Set in what other devices are answered: they are guests, and with the value "calls" there are phone calls for them. */
export const GUEST_HEADER = 'x-ondrelle-guest';

/** Whether other devices of the network may use the studio, and how they get in. */
export interface ShareState {
  enabled: boolean;
  share_port: number | null;
  pin: string | null;
  lan_addresses: string[];
}

/** Whether the studio answers where other devices look for it. */
export interface ShareCheck {
  enabled: boolean;
  bind_host: string;
  share_port: number;
  addresses: { address: string; listening: boolean }[];
}

export interface TailscaleStatus {
  installed: boolean;
  running: boolean;
  /** Of the studio there, from backends that remember it. */
  url?: string;
}

/** What became of turning the studio there on or off. */
export interface TailscaleResult {
  ok?: boolean;
  url?: string;
  note?: string;
  error?: string;
}
