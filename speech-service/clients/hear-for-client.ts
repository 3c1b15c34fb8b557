import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Recording } from '../studio/transcribe.ts';
import { writeTranscript } from '../studio/transcript.ts';
import { say } from '../texts.ts';

/** Writes down a recording for a program that knows only words: where these are lacking it must not read silence. */
export function hearForClient(service: Service, recording: Recording, language?: string) {
  return service.activity.during('transcribe', async () => {
    const transcript = await writeTranscript(service, recording, { spoken: language });
    if (transcript.model_silent)
      throw new Refusal(
        422,
        transcript.rough
          ? say(
              'No words were understood in this recording. Without a speech-to-text model only clear English is: get one in Settings → Models',
            )
          : say('Somebody speaks in this recording, but the speech model in use did not recognise the words'),
      );
    return { ...transcript, segments: transcript.segments.filter(({ text }) => text) };
  });
}
