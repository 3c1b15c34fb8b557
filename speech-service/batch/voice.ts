import { presetTags } from '#shared/utils/voice-attributes.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';

/** Whether a film can be spoken with it; none is everybody's own. */
export const isVoice = ({ voices }: Service, voice: string): boolean =>
  voice === '' || Boolean(presetTags(voice)?.length ?? voices.find(voice));

export function requireVoice(service: Service, voice: string): void {
  if (!isVoice(service, voice)) throw new Refusal(422, say('This voice is gone. Choose another one'));
}
