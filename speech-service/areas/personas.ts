/*
 * Packs a voice into one JSON file and makes a new voice from such a file. KEPT ties the two
 * directions together: export copies exactly these fields, and readBundle must return the same
 * set. The sound travels beside them as base64. On import everything is read and checked before
 * the first file is written.
 */
import { readFile, rm, writeFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { upload } from '../http/fields.ts';
import { bytes } from '../http/reply.ts';
import { formRoute, route } from '../http/route.ts';
import { Refusal, notFound } from '../refusal.ts';
import { fieldsOf, isRecord } from '#shared/utils/parse-record.ts';
import { speakSample } from '../speech/sample.ts';
import { readVoice } from '../speech/voice.ts';
import { replaceWhole } from '../state/draft.ts';
import { newProfile, type Profile } from '../state/voices.ts';

/** What travels in a voice bundle. Consent and locks belong to the person who gave them and stay behind. */
const KEPT = [
  'name',
  'kind',
  'language',
  'ref_text',
  'instruct',
  'seed',
  'vd_states',
  'design_recipe',
  'voice',
] as const;

export const personas = [
  route('POST /personas/export/{id}', 'Pack a voice into one file', async ({ service, params, query, signal }) => {
    const { voices } = service;
    const profile = voices.find(params['id'] ?? '');
    if (!profile) throw notFound('Voice');
    // Only the exact word false holds the recording back; a missing parameter includes it. A
    // profile without a recording gives null either way.
    const recorded = query.get('include_reference') !== 'false' ? profile.ref_audio_path : null;
    const name = recorded ?? `${profile.id}-clip-shared.wav`;
    const path = voices.pathOf(name);
    // Who keeps the recording back shares a sentence in the voice in its place.
    if (!recorded) await speakSample(service, { ...profile, ref_text: null }, path, signal);
    // A failed read becomes undefined instead of an error, so the clean-up on the next line still
    // runs.
    const clip = await readFile(path).catch(() => undefined);
    // Only the sample made for this export goes; a recording belongs to the voice. This stands
    // before the refusal, so no sample is left behind when that is thrown.
    if (!recorded) await rm(path, { force: true });
    if (!clip) throw new Refusal(503, 'This voice has no readable audio');
    // JSON holds only text, hence the base64, which turns 3 bytes into 4 characters. The ending is
    // kept because the name itself stays behind.
    const bundle = {
      ondrelle_voice: 1,
      profile: Object.fromEntries(KEPT.map((key) => [key, profile[key]])),
      clip: { ending: extname(name), data: clip.toString('base64') },
    };
    return bytes(Buffer.from(JSON.stringify(bundle)), 'application/octet-stream');
  }),

  formRoute('POST /personas/import', 'Add a voice from its file', { file: upload }, async ({ service }, { file }) => {
    const bundle = readBundle(await file.text());
    const profile = newProfile(bundle.profile);
    if (bundle.clip) {
      const name = service.voices.newName(profile.id, 'clip', bundle.clip.ending);
      const content = Buffer.from(bundle.clip.data, 'base64');
      // Written before the profile is added, so a voice in the list does not point to a clip that
      // failed to arrive.
      await replaceWhole(service.voices.pathOf(name), (draft) => writeFile(draft, content));
      profile.ref_audio_path = name;
    }
    await service.voices.add(profile);
    service.announce('profiles');
    // Consent is not part of a bundle, so an imported voice starts unverified whatever it was
    // before.
    return { id: profile.id, name: profile.name, verified_own_voice: false };
  }),
];

/**
 * Derived from KEPT, so a key added there makes readBundle fail to compile until it is read as
 * well.
 */
type About = Pick<Profile, (typeof KEPT)[number]>;

/**
 * Turns untrusted text into a profile with checked types. A name and a voice that readVoice
 * accepts are required; other fields fall back to a default when they are missing or of the wrong
 * type.
 */
function readBundle(content: string): { profile: About; clip?: { ending: string; data: string } } {
  let bundle: unknown;
  try {
    bundle = JSON.parse(content);
  } catch {
    // Broken JSON goes on as undefined and so meets the same refusal as JSON of another shape.
    bundle = undefined;
  }
  const { profile, clip } = fieldsOf(bundle);
  if (!isRecord(profile)) throw new Refusal(422, 'This is not a voice file');
  const given = profile as Record<string, unknown>;
  // Gives the field if it is a string and null otherwise, so a number under language counts as
  // missing.
  const words = (key: string) => (typeof given[key] === 'string' ? given[key] : null);
  const voice = words('voice');
  // An empty name is refused like a missing one.
  if (!words('name') || !voice || !readVoice(voice)) throw new Refusal(422, 'This is not a voice file');
  // Any kind but design is read as clone. A seed of 1.5 or "7" becomes null, since only whole
  // numbers that JavaScript holds exactly are taken.
  const about: About = {
    name: words('name') ?? '',
    kind: given['kind'] === 'design' ? 'design' : 'clone',
    language: words('language') ?? 'Auto',
    ref_text: words('ref_text'),
    instruct: words('instruct'),
    seed: Number.isSafeInteger(given['seed']) ? (given['seed'] as number) : null,
    vd_states: words('vd_states'),
    design_recipe: words('design_recipe'),
    voice,
  };
  // The clip is optional: unless both parts are strings, the voice is imported without one.
  const { ending, data } = fieldsOf(clip);
  return typeof ending === 'string' && typeof data === 'string'
    ? { profile: about, clip: { ending, data } }
    : { profile: about };
}
