import * as v from 'valibot';
import { ifSound, usually, growing } from '#shared/utils/stored.ts';
import type { DraftKey } from './stored-keys.ts';

const text = usually(v.string(), '');

/** What is entered in each form that outlives its page. */
export const forms = {
  'new-voice': growing({ name: text }),
  'new-voice-portrait': growing({ portrait: usually(v.nullable(v.file()), null) }),
  'edited-voice': growing({
    changes: usually(
      v.object({
        name: ifSound(v.string()),
        language: ifSound(v.string()),
        ref_text: ifSound(v.string()),
        instruct: ifSound(v.string()),
      }),
      {},
    ),
  }),
  'edited-voice-clip': growing({
    replacement: usually(
      v.nullable(
        v.object({
          file: v.file(),
          durationSeconds: usually(v.nullable(v.number()), null),
          /** The transcript of the present clip. */
          formerTranscript: text,
        }),
      ),
      null,
    ),
  }),
  'new-design': growing({ name: text }),
  'new-call': growing({
    /** The number as it was typed. */
    to: text,
    brief: text,
    profileId: text,
    /** Whether the call begins by saying that an AI is calling. */
    disclosureOn: usually(v.boolean(), true),
    /** First words of one's own; null follows the settings. */
    disclosure: usually(v.nullable(v.string()), null),
    maxMinutes: usually(v.number(), 5),
  }),
  'words-on-call': growing({ text }),
} satisfies { [Key in DraftKey]?: v.GenericSchema };

export type FormKey = keyof typeof forms;
export type FormTexts<Key extends FormKey> = v.InferOutput<(typeof forms)[Key]>;
