/** The way to the telephone network, whoever provides it. */
export interface Line {
  /** Rings a number. The leg tells how it goes; it never rejects for what happens on the phone. */
  dial(order: CallOrder, signal: AbortSignal): Leg;
  /**
   * Who is asked first when somebody calls, and tells whether they talk with them. If not, the line itself deals with the
   * call: its greeting is heard, or nobody answers. The leg is answered already when it is handed over.
   */
  answerWith(answer: (leg: Leg) => boolean): void;
  /** What it needs before it can ring anybody. Looks at what is known, and asks nobody outside. */
  lacks(): readonly LineLack[];
  /** Why callers would hear no greeting, as a sentence for people. While nobody can call, nothing stands in its way. */
  whyNoGreeting(): string | undefined;
  /** What callers hear with whom nobody talks; may be empty. */
  readonly greeting: string;
  /** Who speaks on it, as far as the person has chosen. */
  readonly speaker: Speaker;
}

/** Each is empty where there is no choice. */
export interface Speaker {
  /** Answers who calls. */
  voice_id: string;
  engine: string;
}

export interface LineLack {
  id: 'credentials' | 'tunnel';
  /** A sentence for people. */
  detail: string;
}

export interface CallOrder {
  /** Both with "+" and country code. */
  to: string;
  from: string;
  /** After this the network ends the call by itself, should nobody else. */
  maxSeconds: number;
}

/** One connection to one other phone. */
export interface Leg {
  /** The number at the other end. */
  readonly from: string;
  /** Hears the present state at once, and each later one. Gives back how to stop listening. */
  watch(hear: (state: LegState) => void): () => void;
  /** What the other side says, as it comes: 16-bit mono samples at `LINE_RATE`. Ends with the leg. */
  readonly sound: AsyncIterable<Int16Array>;
  /** Speaks, one thing after the other; settles once it was heard, or was cut off by `hush` or the leg's end. */
  speak(sound: Int16Array): Promise<Heard>;
  /** Cuts off all that is being said. */
  hush(): void;
  /** Ends the leg in any state, and twice does no harm. */
  hangUp(): void;
}

export interface Heard {
  heardSeconds: number;
}

/** Each comes at most once, and nothing after one of the last four. */
export type LegState =
  | { name: 'ringing' }
  | { name: 'answered'; by: 'person' | 'voicemail' }
  | { name: 'busy' }
  | { name: 'no_answer' }
  /** `reason` is a sentence for people. */
  | { name: 'failed'; reason: string }
  /** `cutOff` is a sentence for people on what has ended it when neither side did. */
  | { name: 'ended'; cutOff?: string };

export const isLast = ({ name }: LegState) => name !== 'ringing' && name !== 'answered';
