import { codeOfNamed } from '#shared/utils/code-of-named.ts';
import { listeningHere } from '../engines/availability.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { commonCode, findLanguage, isAuto } from '../speech/languages.ts';
import { inRank } from '../state/waiting-line.ts';
import type { Recording } from '../studio/transcribe.ts';
import { writeTranscript } from '../studio/transcript.ts';
import { say } from '../texts.ts';

/** People speak more languages than the voices here. */
function isLanguage(name: string) {
  if (isAuto(name) || findLanguage(name)) return true;
  try {
    return (
      new Intl.DisplayNames('en', { type: 'language', fallback: 'none' }).of(codeOfNamed(name.trim())) !== undefined
    );
  } catch {
    return false;
  }
}

interface Wish {
  language?: string | undefined;
  /** Another speech backend has handed the recording on. */
  isHandedOn?: boolean;
}

/**
 * Who hears what another backend hands on: never a server, or two backends that name each other, and one that names itself,
 * would hand it on for ever. Nor may a rough draft come back as if a server had written it.
 */
function earsForHandedOn(service: Service, language: string | undefined) {
  const ears = listeningHere(service, language && commonCode(language));
  if (ears.weights && !ears.rough) return ears;
  throw new Refusal(
    409,
    say(
      'The Ondrelle at this address has no speech-to-text model for this recording. Get one there in Settings → Models',
    ),
  );
}

/** Writes down a recording for a program that knows only words: where these are lacking it must not read silence. */
export function hearForClient(service: Service, recording: Recording, { language, isHandedOn }: Wish) {
  if (!isLanguage(language ?? '')) throw new Refusal(422, say('This is not the code of a language'));
  // Many programs send "auto" or an empty field where nobody has told them the language.
  const spoken = isAuto(language) ? undefined : language;
  return service.activity.during('transcribe', async () => {
    const ears = isHandedOn ? earsForHandedOn(service, spoken) : undefined;
    const transcript = await inRank('program', () => writeTranscript(service, recording, { spoken, ears }));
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
