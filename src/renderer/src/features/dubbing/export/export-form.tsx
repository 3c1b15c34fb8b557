/*
 * Shows the choices for an export and stores each change at once. No component here keeps a choice
 * of its own: what is displayed comes from the ExportChoice that is passed in, and every control
 * writes through setDubExportPreferences, after which the values have to come back as a new
 * choice. The format decides which controls appear: tracks and burnt-in subtitles for a film, the
 * background for formats with sound, the bitrate for mp3. Notes at the end tell why something
 * can't be had or isn't ready.
 */
import { isolate } from '#page/lib/format/isolate.ts';
import { useId } from 'react';
import { Slider } from '#page/components/ui/slider.tsx';
import { SwitchRow } from '#page/components/ui/switch-row.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import {
  clampBedLevel,
  DUB_EXPORT_BITRATES,
  DUB_EXPORT_FORMATS,
  type DubExportFormat,
  ORIGINAL,
} from '#page/lib/dubbing/export-preferences.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { setDubExportPreferences } from '#page/lib/dubbing/steps/export.ts';
import { ChoiceBar } from '../sidebar/choice-bar.tsx';
import { isSubtitles, type ExportChoice } from './export-choice.ts';

/**
 * Formats without an entry, such as srt, are shown by their own name in capitals: SRT.
 */
const FORMAT_KEYS: Partial<Record<DubExportFormat, PlainKey>> = {
  mp4: 'exportModal.mp4_h264',
  wav: 'exportModal.wav_lossless',
  mp3: 'exportModal.mp3_compressed',
  ass: 'exportModal.subs_style_karaoke',
  stems: 'exportModal.pkg_stems_title',
  clips: 'exportModal.pkg_clips_title',
};

interface ExportFormProps {
  choice: ExportChoice;
  /**
   * Without a film, mp4 isn't offered; exportChoice likewise falls back to wav then, so the bar's
   * value is among its choices.
   */
  isFilm: boolean;
  hasLines: boolean;
  disabled: boolean;
}

export function ExportForm({ choice, isFilm, hasLines, disabled }: ExportFormProps) {
  const { t } = useTranslation();
  // These are the effective values, not the stored ones. Burn is already false when the timing is
  // stretch_video, so the controls that depend on it vanish too. Dual subtitles rule out karaoke:
  // its switch shows as off and is disabled while dual is on, but the stored karaoke choice is
  // left alone and shows again once dual is off.
  const { format, track, choices, burn, dual, undubbed } = choice;
  const ofFilm = format === 'mp4';
  // Decides whether the background can be set. Subtitles, stems and clips don't offer it, and
  // neither does a dub without any dubbed track.
  const hasSound = ofFilm || format === 'wav' || format === 'mp3';
  const nameOf = (code: string) => (code === ORIGINAL ? t('exportModal.original') : code.toUpperCase());
  const formatName = (value: DubExportFormat) => {
    const key = FORMAT_KEYS[value];
    return key ? t(key) : value.toUpperCase();
  };
  return (
    <>
      <ChoiceBar
        wraps
        label={t('exportModal.format')}
        value={format}
        choices={DUB_EXPORT_FORMATS.filter((value) => isFilm || value !== 'mp4').map((value) => ({
          value,
          label: formatName(value),
        }))}
        disabled={disabled}
        onChange={(value) => setDubExportPreferences({ format: value })}
      />
      {ofFilm && <FilmTracks choice={choice} nameOf={nameOf} disabled={disabled} />}
      {choices.length > 0 && (
        <ChoiceBar
          wraps
          label={t(ofFilm ? 'exportModal.default_audio_track' : 'exportModal.languages')}
          value={track}
          choices={choices.map((value) => ({ value, label: nameOf(value) }))}
          disabled={disabled}
          onChange={(value) => setDubExportPreferences({ track: value })}
        />
      )}
      {hasSound && !undubbed && <Background choice={choice} disabled={disabled} />}
      {format === 'mp3' && (
        <ChoiceBar
          label={t('exportModal.bitrate')}
          value={choice.bitrate}
          choices={DUB_EXPORT_BITRATES.map((value) => ({ value, label: isolate(`${value} kbps`) }))}
          disabled={disabled}
          onChange={(bitrate) => setDubExportPreferences({ bitrate })}
        />
      )}
      <div className="grid grid-cols-[minmax(0,1fr)] gap-1 empty:hidden">
        {ofFilm && (
          <SwitchRow
            label={t('exportModal.hardsub')}
            checked={burn}
            disabled={disabled || !choice.burnPossible}
            onChange={(value) => setDubExportPreferences({ burn: value })}
          />
        )}
        {(format === 'srt' || format === 'vtt' || (ofFilm && burn)) && (
          <SwitchRow
            label={t('exportModal.dual_subs')}
            checked={dual}
            disabled={disabled}
            onChange={(value) => setDubExportPreferences({ dual: value })}
          />
        )}
        {ofFilm && burn && (
          <SwitchRow
            label={t('exportModal.subs_style_karaoke')}
            checked={choice.karaoke && !dual}
            disabled={disabled || dual}
            onChange={(value) => setDubExportPreferences({ karaoke: value })}
          />
        )}
      </div>
      <div className="grid gap-1 text-xs text-muted-foreground empty:hidden">
        {ofFilm && burn && dual && <p>{t('exportModal.karaoke_dual_note')}</p>}
        {isSubtitles(format) && <p>{t('exportModal.subs_note')}</p>}
        {ofFilm && !choice.burnPossible && <p>{t('exportModal.stretch_subs_note')}</p>}
        {ofFilm && undubbed && hasLines && <p>{t('exportModal.undubbed_video_note')}</p>}
        {!choice.ready && <p>{t('exportModal.nothing_selected')}</p>}
      </div>
    </>
  );
}

interface PartProps {
  choice: ExportChoice;
  disabled: boolean;
}

/** A film can carry several languages, to switch between in a player. */
function FilmTracks({ choice, nameOf, disabled }: PartProps & { nameOf: (code: string) => string }) {
  const { t } = useTranslation();
  const id = useId();
  const { all, selected } = choice;
  // The store keeps the tracks that are left out, so a track that is added later starts as
  // included. The list is read when the switch is used, not when it was rendered, so that quick
  // changes build on each other. The track is first taken out in either case, which prevents
  // duplicates: with de excluded, switching de off again gives one de, and switching it on gives
  // an empty list.
  const toggle = (track: string, included: boolean) => {
    const others = (dubSession.getState().exportOptions.excluded ?? []).filter((other) => other !== track);
    setDubExportPreferences({ excluded: included ? others : [...others, track] });
  };
  return (
    <div role="group" aria-labelledby={id}>
      <span id={id} className="text-muted-foreground">
        {t('exportModal.tracks')}
      </span>
      {all.map((track) => (
        <SwitchRow
          key={track}
          label={nameOf(track)}
          checked={selected.includes(track)}
          disabled={disabled}
          onChange={(included) => toggle(track, included)}
        />
      ))}
    </div>
  );
}

/**
 * Upper end of the slider, on the scale of bedLevel, where 100 applies if nothing was chosen: the
 * bed can go up to four times that. The slider may report one number or a list, so the first is
 * taken and clamped before it is stored.
 */
const LOUDEST = 400;

/** Music and noises of the source, beneath the new voices. */
function Background({ choice, disabled }: PartProps) {
  const { t } = useTranslation();
  const { preserveBg, bedLevel } = choice;
  const label = t('exportModal.bg_level');
  return (
    <div className="grid gap-1">
      <SwitchRow
        label={t('exportModal.bg_audio')}
        checked={preserveBg}
        disabled={disabled}
        onChange={(value) => setDubExportPreferences({ preserveBg: value })}
      />
      {preserveBg && (
        <div className="grid gap-1.5">
          <div className="flex justify-between gap-3">
            <span className="text-muted-foreground">{label}</span>
            <span className="tabular-nums">{inPercent(bedLevel)}</span>
          </div>
          <Slider
            value={[bedLevel]}
            max={LOUDEST}
            step={10}
            disabled={disabled}
            thumbProps={{ 'aria-label': label }}
            onValueChange={(value) => setDubExportPreferences({ bedLevel: clampBedLevel([value].flat()[0]) })}
          />
        </div>
      )}
    </div>
  );
}
