import { instructToVdStates } from '#shared/utils/voice-attributes.ts';
import { join } from 'node:path';
import type { Call } from '../http/route.ts';
import { Upload } from '../http/upload.ts';
import type { Service } from '../service.ts';
import { designVoice } from '../speech/designed-voice.ts';
import { writeVoice } from '../speech/voice.ts';
import { newProfile, type Profile } from '../studio/voices.ts';
import { speakPreview } from './previews.ts';

/** All that a designed voice follows from. */
export interface Design {
  name: string;
  instruct: string;
  language: string;
  seed: number;
}

/** As others are told of it: they ask for its sound by its name. */
export function withoutSeed<Of extends Pick<Design, 'seed'>>(design: Of): Omit<Of, 'seed'> {
  const { seed: _, ...rest } = design;
  return rest;
}

/** The saved voice of a design. Whoever takes the same one again gets the voice that is there already. */
export async function keepDesign(service: Service, origin: string, design: Design): Promise<Profile> {
  const details = instructToVdStates(design.instruct);
  const voice = writeVoice(designVoice(details, design.seed));
  const vd_states = JSON.stringify(details);
  const profile = newProfile({ ...design, kind: 'design', vd_states, voice, origin });
  return keep(service, profile, (other) => other.origin === origin && other.voice === voice);
}

/** The same for a recorded voice: a clone of the clip in which it says its text. */
export async function keepRecording(call: Call, origin: string, design: Design, ref_text: string): Promise<Profile> {
  const { service, signal } = call;
  const isSame = (other: Profile) => other.origin === origin && other.ref_text === ref_text;
  const kept = service.voices.list.find(isSame);
  if (kept) return kept;
  const { name, language, instruct, seed } = design;
  const path = join(await call.folder(), 'clip.wav');
  await speakPreview(service, design, ref_text, path, signal);
  const voice = writeVoice(designVoice(instructToVdStates(instruct), seed));
  const profile = newProfile({ name, language, ref_text, origin, voice, kind: 'clone' });
  profile.ref_audio_path = await service.voices.store(profile.id, 'clip', new Upload('clip.wav', path, 0));
  return keep(service, profile, isSame);
}

async function keep(service: Service, profile: Profile, isSame: (other: Profile) => boolean) {
  const kept = await service.voices.add(profile, isSame);
  if (kept === profile) service.announce('profiles');
  return kept;
}
