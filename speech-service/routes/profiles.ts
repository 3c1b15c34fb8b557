/*
 * Manages the voices: making, changing, locking and playing them, and recording the consent of the
 * person heard. Routes mostly follow one order: find the profile, do the slow work on files, then
 * call change with a function that edits the record as it is by then. As other requests may have
 * changed the voice during the slow work, several of these functions compare the current record
 * with the one read at the start. New files are written before the record names them.
 */
import { copyFile } from 'node:fs/promises';
import { existsSync } from 'node:fs';
import { createHash, randomInt } from 'node:crypto';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { addressOf } from '#shared/wire/request.ts';
import type { VdStates } from '#shared/utils/voice-attributes.ts';
import * as routes from '#shared/wire/routes/profiles.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import { file, keptList } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { serve } from '../http/serve.ts';
import { Refusal, notFound } from '../refusal.ts';
import { readDescription } from '../speech/description.ts';
import { describedVoice, designVoice } from '../speech/designed-voice.ts';
import { cloneVoice, confirmSpeaker } from '../studio/clone-voice.ts';
import { speakSample } from '../studio/sample.ts';
import { withTranscript } from '../studio/clip-pace.ts';
import { writeVoice } from '../speech/voice.ts';
import { storeImage, toClip, typeOf } from '../studio/voice-files.ts';
import { DEMO_CLIP, newProfile, type Profile, shownName } from '../studio/voices.ts';
import { say } from '../texts.ts';

/**
 * Takes what follows the last hyphen: 'a1-clip-1f2e3d4c.wav' gives '1f2e3d4c.wav'. A new file name
 * therefore changes the address, and a client does not keep showing the old file.
 */
const versionOf = (name: string) => name.split('-').at(-1) ?? '';

/** The record as the application reads it. */
export function present(profile: Profile): VoiceProfile {
  const { id, image_path: image, ref_audio_path, locked_audio_path } = profile;
  // A locked take goes before the clip, in the same order as in the audio route. With neither
  // there is no audio_url, though that route would speak a sample for a designed voice.
  const clip = locked_audio_path ?? ref_audio_path;
  return {
    id,
    name: shownName(profile),
    kind: profile.kind,
    language: profile.language,
    ref_text: profile.ref_text,
    instruct: profile.instruct,
    seed: profile.seed,
    vd_states: profile.vd_states,
    design_recipe: profile.design_recipe,
    image_url: image && addressOf(routes.image, { path: { id }, query: { v: versionOf(image) } }),
    audio_url: clip && addressOf(routes.audio, { path: { id }, query: { v: versionOf(clip) } }),
    ref_audio_path,
    is_locked: profile.is_locked,
    locked_audio_path,
    verified_own_voice: profile.verified_own_voice,
    consent_recorded_at: profile.consent_recorded_at,
    consent_basis: profile.consent_basis,
    consent_attested_at: profile.consent_attested_at,
    created_at: profile.created_at,
  };
}

/**
 * Gives the record as it is now. Whoever awaits something afterwards has to expect that it is
 * outdated.
 */
function find({ service, params }: Call) {
  const profile = service.voices.find(params['id'] ?? '');
  if (!profile) throw notFound(say('Voice not found'));
  return profile;
}

/**
 * The edit receives the current record and returns only the fields to replace; it may throw to
 * refuse the change, and then nothing is announced. Callers that have just written a file for the
 * record pass its name in stored.
 */
async function change(call: Call, edit: (now: Profile) => Partial<Profile>, stored?: readonly string[]) {
  const changed = present(await call.service.voices.change(call.params['id'] ?? '', edit, stored));
  call.service.announce('profiles');
  return changed;
}

/** A name that is sent back as it was shown is none that somebody has given. */
const newName = (now: Profile, name: string | undefined) => (name === shownName(now) ? now.name : name);

export const profiles = serve(routes, {
  list: ({ service: { voices } }) => keptList(voices.list.map(present), voices),

  create: async ({ service, signal }, { ref_audio, image, ...wish }) => {
    if (wish.kind === 'clone' && !ref_audio)
      throw new Refusal(422, say('A cloned voice needs a recording'), { docs_topic: 'CLONE_REFERENCE_MISSING' });
    // A seed of 0 counts as given. Without one, a voice with a recording has none, and a designed
    // voice draws one below 2 ** 31 that is kept, so that it can be made again.
    const seed = wish.seed ?? (ref_audio ? null : randomInt(2 ** 31));
    const clip = ref_audio && (await toClip(ref_audio, signal));
    const transcript = { words: wish.ref_text, usualLanguage: wish.language };
    // Worked out even when there is a clip, because the check below compares the two voices.
    const designed = await describedVoice(wish.instruct ?? '', seed ?? 0);
    // With a clip the voice is taken from it. A request for kind 'design' then holds only if that
    // voice is written exactly like the designed one; otherwise the profile becomes a clone,
    // whatever was asked for.
    const voice = clip ? await cloneVoice(service, clip, transcript) : designed;
    // Nobody has to agree to a designed voice: only its own sample can come along, and no recording of a person.
    const isDesigned = !clip || (wish.kind === 'design' && writeVoice(voice) === writeVoice(designed));
    // Made before the files are stored, since their names need its id.
    const profile = newProfile({
      kind: isDesigned ? 'design' : 'clone',
      seed,
      name: wish.name.trim() || say('Voice'),
      language: wish.language || 'Auto',
      ref_text: wish.ref_text ?? null,
      instruct: wish.instruct ?? null,
      vd_states: wish.vd_states ?? null,
      design_recipe: wish.design_recipe ?? null,
      voice: writeVoice(voice),
    });
    if (image) profile.image_path = await storeImage(service.voices, profile.id, image, signal);
    if (clip) profile.ref_audio_path = await service.voices.store(profile.id, 'clip', clip.file);
    // Comes last, so if storing the picture or the clip fails, no voice is listed that lacks its
    // files.
    await service.voices.add(profile);
    service.announce('profiles');
    return present(profile);
  },

  change: async (call, values) => {
    const { instruct, ref_text } = values;
    // Stays undefined if no description was sent, and then nothing below is described anew.
    const described = instruct === undefined ? undefined : await readDescription(instruct);
    const profile = find(call);
    // A new transcript changes how the clip is understood, so the voice is worked out again;
    // otherwise it stays as it was read.
    const { voice } = ref_text === undefined ? profile : await withTranscript(call, profile, ref_text);
    return change(call, (current) => {
      const { kind, seed, instruct: before, voice: now } = current;
      // An absent description in the record equals an empty one. If none was sent, this is true as
      // well, and it is the test of described that keeps the voice as it is.
      const isNew = kind === 'design' && instruct !== (before ?? '');
      // Later entries win: a voice described anew replaces the one from the transcript. It also
      // clears the clip, so the old sample is not played for the new voice.
      return {
        ...withoutGaps({ ...values, name: newName(current, values.name) }),
        // Meanwhile the voice may have got another clip.
        ...(now === profile.voice && { voice }),
        ...(described && isNew && describedAnew(described.attrs, seed)),
      };
    });
  },

  remove: async (call) => {
    // An unknown id ends here with a refusal, before the voices or the dictionary are touched.
    const { id } = find(call);
    await call.service.voices.remove(id);
    await call.service.dictionary.teach([], { insteadOf: id });
    call.service.announce('profiles');
    return {};
  },

  audio: async (call) => {
    const { service, signal } = call;
    const { voices } = service;
    const profile = find(call);
    // The locked take comes first, then the clip. A voice with neither gets a name derived from
    // its voice data, so the same voice leads to the same file.
    const name = profile.locked_audio_path ?? profile.ref_audio_path ?? sampleNameOf(profile);
    // An existing file is served at once. The steps inside run only for the first listener, or
    // when the file has been lost.
    if (!existsSync(voices.pathOf(name))) {
      // A lost recording of a person stays lost: what is spoken here would pass as theirs.
      if (profile.kind === 'clone' && name !== DEMO_CLIP) throw notFound(say('Audio not found'));
      await speakSample(service, profile, voices.pathOf(name), signal);
      // Runs after the sample is spoken, against the record of that moment. If another request has
      // set a clip in the meantime, that one is kept.
      const introduced = ({ voice, ref_audio_path }: Profile) => {
        // Described anew meanwhile, it sounds otherwise.
        if (voice !== profile.voice) throw notFound(say('Audio not found'));
        return { ref_audio_path: ref_audio_path ?? name };
      };
      // A profile that already names a clip got its file back under the same name, so its record
      // needs no change.
      if (!profile.ref_audio_path) await change(call, introduced, [name]);
    }
    return file(voices.pathOf(name), typeOf(name));
  },

  replaceAudio: async (call, { ref_audio, ...wish }) => {
    const profile = find(call);
    // Refused before any conversion. A designed voice follows from its description, and a
    // recording would contradict that.
    if (profile.kind === 'design')
      throw new Refusal(409, say('This voice was designed. Save the recording as a voice of its own'));
    const clip = await toClip(ref_audio, call.signal);
    // Without a language in the request, the one of the voice helps to understand the recording;
    // the record itself changes only if a language was sent.
    const transcript = { words: wish.ref_text, usualLanguage: wish.language || profile.language };
    const voice = writeVoice(await cloneVoice(call.service, clip, transcript));
    const ref_audio_path = await call.service.voices.store(profile.id, 'clip', clip.file);
    // Consent and attestation were given for the former clip, so both are reset. If the voice is
    // still locked to the take seen at the start, or still not locked, the result is unlocked; if
    // another take was locked meanwhile, it stays and is marked as older than the clip. The time
    // is in seconds because lock compares it with created_at of a take.
    const replaced = (now: Profile) => ({
      ...withoutGaps({
        name: newName(now, wish.name?.trim()) || undefined,
        language: wish.language || undefined,
        instruct: wish.instruct,
      }),
      ref_text: wish.ref_text ?? null,
      ref_audio_path,
      voice,
      clip_replaced_at: Date.now() / 1000,
      // Whoever locked it meanwhile wants that take.
      ...(now.locked_audio_path === profile.locked_audio_path ? unlocked(now) : { keeps_former_clip: true }),
      ...UNVERIFIED,
      ...UNATTESTED,
    });
    return change(call, replaced, [ref_audio_path]);
  },

  image: (call) => {
    const { image_path } = find(call);
    if (!image_path) throw notFound(say('Picture not found'));
    return file(call.service.voices.pathOf(image_path), typeOf(image_path));
  },

  changeImage: async (call, { image }) => {
    // The find comes first, so no picture is stored for a voice that does not exist.
    const image_path = await storeImage(call.service.voices, find(call).id, image, call.signal);
    return change(call, () => ({ image_path }), [image_path]);
  },

  lock: async (call, { history_id, seed }) => {
    const { voices, takes } = call.service;
    const { id } = find(call);
    const take = takes.find(history_id);
    if (!take) throw notFound(say('Take not found'));
    // A take by another voice would make this profile sound like somebody else.
    if (take.profile_id !== id) throw new Refusal(409, say('Another voice speaks in this take'));
    // A copy: the voice outlives the take.
    const name = voices.newName(id, 'locked', '.wav');
    // The copy has to be finished before the record names it.
    await replaceWhole(voices.pathOf(name), (draft) => copyFile(takes.pathOf(take.audio_path), draft));
    const locked = (now: Profile) => {
      // With a clip replaced at 2000, a take from 1500 still has the former voice, so the flag is
      // true and the verification is dropped; one from 2500 gives false. A clip that was never
      // replaced counts as 0.
      const keeps_former_clip = take.created_at < (now.clip_replaced_at ?? 0);
      // The seed from before is remembered only on the first lock. With seed 7, locking takes with
      // seeds 42 and then 99 leaves unlocked_seed at 7; saving it each time would lose the 7 to
      // 42.
      return {
        is_locked: true,
        locked_audio_path: name,
        locked_voice: take.voice,
        seed: seed ?? take.seed,
        ...(!now.is_locked && { unlocked_seed: now.seed }),
        keeps_former_clip,
        ...(keeps_former_clip && UNVERIFIED),
      };
    };
    return change(call, locked, [name]);
  },

  unlock: (call) => change(call, unlocked),

  attest: (call, { basis }) => change(call, () => ({ consent_basis: basis, consent_attested_at: Date.now() / 1000 })),

  clearAttestation: (call) => change(call, () => UNATTESTED),

  recordConsent: async (call, { consent_audio, consent_text }) => {
    const { voices } = call.service;
    const profile = find(call);
    // Checked here to spare the work on the audio, and again in agreed, because the voice may be
    // locked while that work runs.
    refuseFormerClip(profile);
    const { file, path, signal } = await toClip(consent_audio, call.signal);
    // Compares the spoken consent with the clip of the voice. It stands before the storing, so a
    // recording that is refused here is not kept.
    await confirmSpeaker(
      call.service,
      { path, signal },
      profile.ref_audio_path && voices.pathOf(profile.ref_audio_path),
    );
    const consent_audio_path = await voices.store(profile.id, 'consent', file);
    const agreed = (now: Profile) => {
      refuseFormerClip(now);
      // The speaker was compared with the clip read at the start, so the result says nothing about
      // a newer one.
      if (now.ref_audio_path !== profile.ref_audio_path)
        throw new Refusal(409, say('This voice got another clip meanwhile. Its owner has to read the sentence again'));
      return {
        verified_own_voice: true,
        consent_recorded_at: Date.now() / 1000,
        consent_audio_path,
        consent_text,
      };
    };
    return change(call, agreed, [consent_audio_path]);
  },

  // Leaves the attestation alone, just as clearAttestation leaves the verification; only a new
  // clip resets both.
  revokeConsent: (call) => change(call, () => UNVERIFIED),

  usage: async (call) => {
    const { id } = find(call);
    const used = call.service.takes.list.filter(({ profile_id }) => profile_id === id);
    const projects = await call.service.projects.spokenBy(id);
    // Adds up the lines that this voice speaks: projects with 3 and 5 give 8, and no projects give
    // 0.
    const lines = projects.reduce((total, { segment_count }) => total + segment_count, 0);
    return { synth_total: used.length, project_total_segments: lines, projects };
  },
});

/** The owner of its clip can't speak for whoever is heard. */
function refuseFormerClip({ is_locked, keeps_former_clip }: Profile) {
  // The flag counts only while the voice is locked; after unlocking, the current clip is heard
  // again and consent can be given.
  if (is_locked && keeps_former_clip)
    throw new Refusal(409, say('This voice is locked to a take from before it got another clip. Unlock it first'));
}

/**
 * Falls back to the current seed only if none was remembered. A remembered null is kept, since a
 * cloned voice may have had no seed. It serves both as an edit for change and as a part of
 * replaceAudio.
 */
const unlocked = ({ seed, unlocked_seed = seed }: Profile) => ({
  is_locked: false,
  locked_audio_path: null,
  locked_voice: null,
  seed: unlocked_seed,
  unlocked_seed: undefined,
});

/** All that follows from the description. The sample is spoken anew when somebody listens. */
const describedAnew = (details: VdStates, seed: number | null) => ({
  voice: writeVoice(designVoice(details, seed ?? 0)),
  vd_states: JSON.stringify(details),
  design_recipe: null,
  ref_audio_path: null,
});

/** One for each sound, however many ask for it at once. */
const sampleNameOf = ({ id, voice }: Profile) =>
  `${id}-clip-${createHash('sha256').update(voice).digest('hex').slice(0, 8)}.wav`;

/**
 * Used wherever the person heard may no longer be the one who agreed: a new clip, a lock to an
 * older take, or a withdrawal. The four fields go together, so no old sentence or recording stays
 * in a record that is not verified.
 */
const UNVERIFIED = {
  verified_own_voice: false,
  consent_recorded_at: 0,
  consent_audio_path: null,
  consent_text: null,
};

/**
 * The user's own statement, kept apart from the verified recording. Locking to an older take does
 * not reset it.
 */
const UNATTESTED = { consent_basis: null, consent_attested_at: null };
