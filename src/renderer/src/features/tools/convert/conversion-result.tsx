/*
 * Shows a finished conversion in a card, with a player, a button to save it, remarks and the
 * transcript if there is one. A result with a `video_url` is played and saved as a film, any other
 * by its `audio_url`. `savedName` decides by the same field, so the suggested ending fits what is
 * downloaded: an address ending in `.mkv` gives a name ending in `.mkv`.
 */
import { AudioLines } from 'lucide-react';
import { SaveAudioButton } from '#page/components/media/save-audio-button.tsx';
import { videoSource } from '#page/components/media/source.ts';
import { VideoPlayer } from '#page/components/media/video-player.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { joinFacts } from '#page/i18n/joined.ts';
import { apiPath } from '#page/lib/api/urls.ts';
import { ResultCard } from '../result-card.tsx';
import type { Converted } from './conversion-state.ts';
import { savedName } from './sources.ts';

/** The recording as it sounds now, and what could not be done. */
export function ConversionResult({ result, isNew }: { result: Converted; isNew: boolean }) {
  const { t } = useTranslation();
  const { audio_url, video_url, notes = [], message, text, fileName, voiceName } = result;
  // Looked up by the notes of the result, so a new kind of note needs an entry here to have any
  // words. `no_background` is the one entry that shows the result's own `message`; the others are
  // translated, which is why the table is built on each render.
  const remarks = {
    no_separation: t('convert.video_no_separation'),
    no_background: message,
    audio_only: t('convert.video_audio_only'),
    not_understood: t('convert.not_understood'),
  };
  return (
    <ResultCard
      icon={<AudioLines aria-hidden />}
      title={t('convert.result_kicker')}
      of={joinFacts([voiceName, fileName])}
      isNew={isNew}
      tools={<SaveAudioButton url={apiPath(video_url ?? audio_url)} suggestedName={savedName(result)} />}
    >
      {video_url ? (
        <div role="group" aria-label={t('convert.video_result')}>
          <VideoPlayer
            src={videoSource(apiPath(video_url), video_url, 'video/mp4')}
            source="convert-result"
            load="eager"
          />
        </div>
      ) : (
        <WaveformPlayer src={apiPath(audio_url)} source="convert-result" height={40} />
      )}
      {notes.map((note) => (
        <output key={note} className="text-muted-foreground">
          {remarks[note]}
        </output>
      ))}
      {text && (
        <p dir="auto" className="text-page-start text-base">
          <span className="text-muted-foreground">{t('convert.transcript')}: </span>
          {text}
        </p>
      )}
    </ResultCard>
  );
}
