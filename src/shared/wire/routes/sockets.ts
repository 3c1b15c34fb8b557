import { heard } from '../dubbing.ts';
import { number, oneOf, optional, text } from '../fields.ts';
import { gives } from '../route.ts';
import { socket } from '../socket.ts';
import type { ChangeMessage, DictationMessage, SpeechMessage } from '../talks.ts';

/** Which lists have changed, as long as somebody listens. */
export const changes = socket('/ws/events', { tells: gives<ChangeMessage>() });

/** A text is spoken, and its sound follows while it is being made. */
export const speech = socket('/ws/tts', {
  wish: {
    text,
    speed: optional(number),
    /** A saved voice, or a speaker's own. */
    voice: optional(text),
    /** The dub whose speakers these are. */
    job_id: optional(text),
    heard,
    instruct: optional(text),
    language: optional(text),
  },
  tells: gives<SpeechMessage>(),
});

/** Somebody's voice becomes a text while they speak. */
export const dictation = socket('/ws/transcribe', {
  query: {
    /** One of those for dictation. */
    model: optional(text),
    /** The sound comes as samples of 16 bits, so many in a second. */
    pcm: optional(oneOf('1')),
    sr: optional(number),
    /** What the page plays comes, too, to be taken out of what the microphone hears. */
    aec: optional(oneOf('1')),
  },
  tells: gives<DictationMessage>(),
});
