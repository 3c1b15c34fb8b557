/** What a description of how to speak comes to. */
export interface ReadDirection {
  method: string;
  instruct_prompt: string | null;
  translate_hint: string | null;
  rate_bias: string;
  tokens: string[];
  /** The same in the backend's own order. */
  taxonomy: {
    voice: Readonly<Record<string, string>>;
    moods: string[];
    loudness: string;
    without_effect: string[];
  };
  /** A failure may stand beside the rest. */
  error?: string | undefined;
}

/** A line in the wording that fits its time best. */
export interface FittedText {
  method: string;
  /** How long it takes, as a share of its time. */
  ratio: number;
  attempts: number;
  text: string;
  error?: string | undefined;
}

/** All that is known of a recording or film, in the words of the program that reads it. */
export type MediaDescription = Readonly<Record<string, unknown>>;
