/*
 * Shows the newest take with its speaker, words, player, save button and file facts. `OutputPanel`
 * reads the shared latest output and decides whether this workspace shows it; `Take` draws it and
 * looks up the speaker's name. The player uses the object URL, while saving and the quality check
 * go by `audioPath`. Closing goes through `closeLatestOutput`, not through state kept here.
 */
import { AudioLines, X } from 'lucide-react';
import { memo } from 'react';
import { SaveAudioButton } from '#page/components/media/save-audio-button.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { audioMp3Url, audioUrl } from '#page/lib/api/sound-addresses.ts';
import { formatLength } from '#page/lib/format/seconds.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { localStamp } from '#page/lib/format/local-stamp.ts';
import type { GenerateResult } from '../generation/generate-clone.ts';
import { closeLatestOutput, OUTPUT_SOURCE, useLatestOutput, type TakeSpeaker } from '../generation/latest-output.ts';
import { speechKinds, type SpeechKind } from '../speech-kinds.ts';
import { AudioFileDetails } from './audio-file-details.tsx';
import { AudioQuality } from './audio-quality.tsx';

/** More than any line holds; laying out all of a long script would hold the page up. */
const SHOWN_CHARACTERS = 300;

/** A take without an id is named after the moment. */
const fileName = (id: string | null) => `ondrelle-${id || localStamp()}.wav`;

/** The newest take of either workspace: who speaks, its words, its sound and what became of them. Absent until there is one. */
export const OutputPanel = memo(function OutputPanel({ workspace }: { workspace: SpeechKind }) {
  // The panel is memoized on `workspace`, so a new take reaches it through this hook and not
  // through its parent.
  const { result, objectUrl, text, speaker } = useLatestOutput();
  // Past this line all three are present, which is what `TakeProps` asks for.
  if (!result || !objectUrl || !speaker) return null;
  // Beside a voice of one's own it would be taken for that voice.
  if (speaker.greeting && workspace !== speaker.kind) return null;
  // A new object URL mounts a fresh `Take`, so a quality check left open for the last take doesn't
  // stay open for the next.
  return <Take key={objectUrl} result={result} objectUrl={objectUrl} text={text} speaker={speaker} />;
});

/**
 * The latest output with its gaps ruled out: `OutputPanel` fills it only after its checks.
 */
interface TakeProps {
  result: GenerateResult;
  objectUrl: string;
  text: string;
  speaker: TakeSpeaker;
}

/**
 * Only the first 300 characters of the text are laid out, and the whole stays in `title`: a script
 * of 5,000 characters puts 300 in the line. The line itself is cut further by `truncate`.
 */
function Take({ result, objectUrl, text, speaker }: TakeProps) {
  const { t } = useTranslation();
  const { data: profiles } = useProfiles();
  // Looked up by id on each render, so a renamed voice shows its present name. While the profiles
  // load, or when the id isn't among them, the label falls back to `builtIn` and then to the name
  // of the kind.
  const saved = profiles?.find(({ id }) => id === speaker.profileId);
  // Without an `audioPath` the quality check is left out and the save button gets no addresses. A
  // null duration becomes `undefined` for the player, while 0 is passed on as it is.
  const { blob, id, audioPath, durationSeconds, genTimeSeconds } = result;
  return (
    <section aria-label={t('clone.output_title')} className="@container/take grid grid-cols-[minmax(0,1fr)] gap-2">
      <div className="flex flex-wrap items-center gap-2">
        <SectionLabel>
          <AudioLines aria-hidden />
          <span className="max-w-[45cqi] truncate">
            {t('clone.output_title')} ·{' '}
            <bdi className="text-foreground">
              {saved?.name ?? speaker.builtIn ?? t(speechKinds[speaker.kind].voice)}
            </bdi>
          </span>
        </SectionLabel>
        <span
          dir="auto"
          className="min-w-0 flex-1 truncate text-page-start text-muted-foreground @max-[22rem]/take:order-1 @max-[22rem]/take:basis-full"
          title={text}
        >
          {text.slice(0, SHOWN_CHARACTERS)}
        </span>
        <div className="ms-auto flex items-center gap-2">
          <SaveAudioButton
            url={audioPath && audioUrl(audioPath)}
            mp3Url={audioPath && audioMp3Url(audioPath)}
            suggestedName={fileName(id)}
          />
          <IconTool label={t('common.close')} className="flush-end" onClick={closeLatestOutput}>
            <X />
          </IconTool>
        </div>
      </div>
      <WaveformPlayer source={OUTPUT_SOURCE} height={36} src={objectUrl} durationHint={durationSeconds ?? undefined} />
      <div className="flex min-h-6 flex-wrap items-center gap-x-1.5 text-xs text-muted-foreground">
        <bdi className="tabular-nums">
          {t('clone.output_meta', { duration: formatLength(durationSeconds), gen: formatLength(genTimeSeconds) })}
        </bdi>
        <span aria-hidden>·</span>
        <AudioFileDetails blob={blob} compact />
        {audioPath && <AudioQuality audioPath={audioPath} />}
      </div>
    </section>
  );
}
