import { flag, integer, number, oneOf, optional, text, upload } from '../fields.ts';
import { type Bytes, gives, route } from '../route.ts';
import type { GenerateBudgetReport } from '../takes.ts';

/** What else is known of the take stands in its `TAKE_HEADERS`. */
export const speak = route('POST /generate', {
  summary: 'Speak a text in a voice',
  guests: true,
  form: {
    text,
    seed: optional(integer),
    language: optional(text),
    num_step: optional(integer),
    wav_bits: optional(oneOf('16', '24', '32')),
    effect_preset: optional(oneOf('broadcast', 'raw')),
    preset_voice: optional(text),
    guidance_scale: optional(number),
    speed: optional(number),
    denoise: optional(flag),
    t_shift: optional(number),
    position_temperature: optional(number),
    class_temperature: optional(number),
    layer_penalty_factor: optional(number),
    postprocess_output: optional(flag),
    duration: optional(number),
    profile_id: optional(text),
    ref_audio: optional(upload),
    ref_text: optional(text),
    instruct: optional(text),
    design_recipe: optional(text),
    emo_vector: optional(text),
    emo_text: optional(text),
    emo_alpha: optional(number),
    /** What the manuscript of a story says of this stretch. */
    emotion: optional(text),
    /** Unless it says no, what is spoken stands among the takes. */
    kept: optional(flag),
    by_workflow: optional(flag),
  },
  gives: gives<Bytes>(),
});

export const budget = route('GET /generate/budget', {
  summary: 'How long each phase of a take may last, in seconds',
  guests: true,
  gives: gives<GenerateBudgetReport>(),
});
