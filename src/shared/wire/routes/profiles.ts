/*
 * Declares the requests that keep saved voices: list, create, change and remove them, and read or
 * replace their sound and picture. Other routes hold a voice to one take, or record whose voice it
 * is and that the speaker agrees. What changes a voice answers with the whole VoiceProfile, so a
 * caller can put the answer in place of its old copy; a removal answers with a bare object.
 */
import { integer, oneOf, optional, text, upload } from '../fields.ts';
import { type Bytes, gives, route } from '../route.ts';
import type { ProfileUsage, VoiceProfile } from '../voices.ts';

/**
 * Shared by create, change and replaceAudio, so a field added here enters all three. Each one is
 * optional, which lets a change carry a single field.
 */
const about = {
  name: optional(text),
  ref_text: optional(text),
  instruct: optional(text),
  language: optional(text),
};

export const list = route('GET /profiles', {
  summary: 'Every saved voice, newest first',
  guests: true,
  gives: gives<VoiceProfile[]>(),
});

/**
 * The name stands after the spread on purpose: the later key wins, so the required text replaces
 * the optional one of the shared fields. The other fields are optional independently of each
 * other; nothing here ties a recording to the kind "clone".
 */
export const create = route('POST /profiles', {
  summary: 'Save a voice: cloned from a recording, or designed',
  guests: true,
  form: {
    ...about,
    name: text,
    kind: optional(oneOf('clone', 'design')),
    ref_audio: optional(upload),
    image: optional(upload),
    seed: optional(integer),
    vd_states: optional(text),
    design_recipe: optional(text),
  },
  gives: gives<VoiceProfile>(),
});

export const change = route('PUT /profiles/{id}', {
  summary: 'Change what is written about a voice; a designed one sounds as its new description says',
  guests: true,
  json: about,
  gives: gives<VoiceProfile>(),
});

export const remove = route('DELETE /profiles/{id}', {
  summary: 'Remove a voice with its files',
  guests: true,
  gives: gives<object>(),
});

export const audio = route('GET /profiles/{id}/audio', {
  summary: 'The clip of a voice; a designed voice speaks its sample now',
  guests: true,
  query: { v: optional(text) },
  gives: gives<Bytes>(),
});

/**
 * The recording is required here, and texts about the voice can go along in the same form, so both
 * change in one request.
 */
export const replaceAudio = route('PUT /profiles/{id}/audio', {
  summary: 'Replace the recording of a voice',
  guests: true,
  form: { ...about, ref_audio: upload },
  gives: gives<VoiceProfile>(),
});

export const image = route('GET /profiles/{id}/image', {
  summary: 'The picture of a voice',
  guests: true,
  query: { v: optional(text) },
  gives: gives<Bytes>(),
});

export const changeImage = route('PUT /profiles/{id}/image', {
  summary: 'Give a voice a picture',
  guests: true,
  form: { image: upload },
  gives: gives<VoiceProfile>(),
});

/**
 * The take is named by history_id, which is required, while the seed can be left out.
 */
export const lock = route('POST /profiles/{id}/lock', {
  summary: 'Keep the sound of one take for this voice',
  guests: true,
  form: { history_id: text, seed: optional(integer) },
  gives: gives<VoiceProfile>(),
});

export const unlock = route('POST /profiles/{id}/unlock', {
  summary: 'Let the voice vary again',
  guests: true,
  gives: gives<VoiceProfile>(),
});

/**
 * Just these two values fit the field; a new basis has to be added here before a page can send it.
 */
export const attest = route('POST /profiles/{id}/attestation', {
  summary: 'State whose voice it is',
  guests: true,
  json: { basis: oneOf('own_voice', 'speaker_permission') },
  gives: gives<VoiceProfile>(),
});

export const clearAttestation = route('DELETE /profiles/{id}/attestation', {
  summary: 'Take the statement back',
  guests: true,
  gives: gives<VoiceProfile>(),
});

/**
 * Both parts are required: the recording of the consent and its words.
 */
export const recordConsent = route('POST /profiles/{id}/consent', {
  summary: 'Record that the speaker agrees',
  guests: true,
  form: { consent_audio: upload, consent_text: text },
  gives: gives<VoiceProfile>(),
});

export const revokeConsent = route('DELETE /profiles/{id}/consent', {
  summary: 'Take the consent back',
  guests: true,
  gives: gives<VoiceProfile>(),
});

export const usage = route('GET /profiles/{id}/usage', {
  summary: 'Where a voice was used',
  guests: true,
  gives: gives<ProfileUsage>(),
});
