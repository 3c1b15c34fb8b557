/** What happens when a scripted phone is called. Whatever is left out goes as in `USUAL_SCRIPT`. */
export interface PhoneScript {
  /** People are phoned through the provider all the same: only the agent keeps to this script. */
  throughProvider?: boolean;
  goes?: 'answers' | 'voicemail' | 'busy' | 'no_answer' | 'fails';
  ringMs?: number;
  /** What the person says, one after the other, each once they have been listened to. */
  says?: readonly string[];
  /** After how many things that they have heard they speak first. */
  hears?: number;
  /** So many seconds they wait for an answer before they go on by themselves. */
  waitsS?: number;
  /** They say the first of it into the second thing that they hear. */
  interrupts?: boolean;
  /** They hang up once all is said. */
  hangsUp?: boolean;
  /** So much of what they hear comes back over their own phone. */
  echo?: number;
  /** So much faster than life. */
  speed?: number;
  /** What a language model would answer, in place of the one that the person has chosen. */
  agentSays?: readonly string[];
  /** The same for its summary: the outcome in the first line. */
  summary?: string;
  /** What calls still need, as it shows before one. */
  lacks?: readonly string[];
}

export const USUAL_SCRIPT = {
  throughProvider: false,
  goes: 'answers',
  ringMs: 1000,
  says: [
    'Good evening. At seven we are full, but I have a table at half past seven.',
    'With pleasure. It is booked. See you tonight.',
  ],
  hears: 2,
  waitsS: 10,
  interrupts: false,
  hangsUp: false,
  echo: 0,
  speed: 1,
  agentSays: [
    'Good evening. I would like to book a table for two, tonight at seven.',
    'Half past seven is fine, thank you. Please book it.',
    'Thank you very much. Goodbye. [hang up]',
  ],
  summary: 'booked\nThe table for two is booked for half past seven. Seven was no longer free.',
  lacks: [],
} as const satisfies Required<PhoneScript>;
