/** How phone calls reach the speech service, as it tells the page. The account's token is never in it. */
export interface TwilioState {
  /** Calls are turned on. */
  enabled: boolean;
  account_sid: string;
  has_auth_token: boolean;
  /** The provider has refused this account with this token. */
  account_refused?: boolean;
  /** Where the provider reaches this computer, through a tunnel of the person's own. */
  public_base_url: string;
  /** What the provider has to call when somebody phones; empty until there is a public address. */
  webhook_url: string;
  /** Empty: the usual voice. */
  voice_id: string;
  /** Empty: the engine in use. */
  engine: string;
  greeting: string;
  /** What is lacking before calls can be turned on. */
  missing: TwilioField[];
  limits: { max_greeting_chars: number };
  listener: TwilioListener;
  calls: { active: number; max_concurrent: number; recent: RecentCall[] };
}

export type TwilioField = 'account_sid' | 'auth_token' | 'public_base_url' | 'greeting';

/** The one port that the tunnel leads to. */
export interface TwilioListener {
  running: boolean;
  tunnel_target?: string;
  host?: string;
  preferred_port?: number;
}

export interface RecentCall {
  /** In seconds since the epoch. */
  started_at: number;
  /** The other number, as far as it is shown. */
  call: string;
  /** A `RecentCallOutcome` from the built-in service; whatever else comes is an error. */
  outcome: string;
  /** What the other side heard. */
  audio_seconds: number;
}

export type RecentCallOutcome =
  | 'completed'
  | 'in_progress'
  | 'caller_hung_up'
  | 'busy'
  | 'rejected_signature'
  | 'rejected_stream'
  | 'time_limit'
  | 'synthesis_failed'
  | 'engine_unavailable'
  | 'error';

/** What is absent stays as it is; an empty `auth_token` removes the saved one. */
export type TwilioConfig = Partial<
  Pick<TwilioState, 'account_sid' | 'public_base_url' | 'voice_id' | 'engine' | 'greeting' | 'enabled'> & {
    auth_token: string;
  }
>;

/** The greeting as a caller would hear it, before anything is saved. */
export type TwilioTest = { text: string } & Pick<TwilioState, 'voice_id' | 'engine'>;

/** The `detail` of what the service refuses. */
export type TwilioRefusal =
  | { code: 'incomplete'; missing: TwilioField[] }
  | {
      code: 'invalid_account_sid' | 'invalid_public_url' | 'greeting_too_long' | 'missing_greeting' | 'listener_failed';
    };
