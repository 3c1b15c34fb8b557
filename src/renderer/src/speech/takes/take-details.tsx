/*
 * Lays out the details of one earlier take: its voice, text, facts, remembered settings, player
 * and actions. `TakeDetails` looks the voice up among the saved profiles and hands the take on to
 * the smaller parts. `Facts` compares the take's language with the one now set in the composer,
 * while `Recipe` reads what the take memory kept. Nothing here changes the take itself; reuse and
 * saving are passed to other modules.
 */
import { languageLabel } from '#page/lib/languages/name-languages.ts';
import { joinFacts } from '#page/i18n/joined.ts';
import { Clock, RotateCcw, SlidersHorizontal } from 'lucide-react';
import type { ReactNode } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { SaveAudioButton } from '#page/components/media/save-audio-button.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { LockVoice } from '#page/components/voices/lock-voice.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { audioMp3Url, audioUrl } from '#page/lib/api/sound-addresses.ts';
import { useCloneSetting, type CloneSettings } from '#page/lib/clone-settings.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import { formatLength } from '#page/lib/format/seconds.ts';
import { takeSource } from '#page/lib/takes/now-playing.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { useIsGenerating } from '../generation/generation-provider.tsx';
import { kindOfTake, speechKinds } from '../speech-kinds.ts';
import { useSpeechKinds } from '../use-speech-kinds.ts';
import { SaveTakeProfile } from './save-take-profile.tsx';
import { describedVoice } from '../voices/detail-label.ts';
import { takeSettings } from './take-memory.ts';

/**
 * The order here is the order on screen. `as const` keeps the literal keys, so that
 * `settings[key]` is typed by setting, and `satisfies` rejects a key that is no clone setting or
 * no plain translation key.
 */
const NUMERIC_SETTINGS = [
  ['steps', 'clone.steps'],
  ['cfg', 'clone.cfg'],
  ['speed', 'clone.speed'],
  ['tShift', 'clone.tshift'],
  ['posTemp', 'clone.pos_temp'],
  ['classTemp', 'clone.class_temp'],
  ['layerPenalty', 'clone.layer_pen'],
] as const satisfies readonly (readonly [keyof CloneSettings, PlainKey])[];

type Language = string | null | undefined;
/**
 * A blank language counts as none: '  ' gives 'Auto', and ' English ' gives 'English'. Comparison
 * and display both go through this, so they agree on what a missing language means.
 */
const orAuto = (language: Language) => language?.trim() || 'Auto';

/** Whether two settings choose the same language; none is "Auto". */
export const sameLanguage = (one: Language, other: Language): boolean =>
  orAuto(one).toLowerCase() === orAuto(other).toLowerCase();

/** One earlier take: who spoke, the words, the sound and how it was made. */
export function TakeDetails({ item }: { item: HistoryTake }) {
  const { t } = useTranslation();
  const { data: profiles } = useProfiles();
  // While speech is being generated, locking the voice and reusing the take are disabled; playing
  // and saving stay available.
  const generating = useIsGenerating();
  const { reuseTake } = useSpeechKinds();
  // Undefined while the profiles are loading, when the take used no saved voice, and when that
  // voice no longer exists. The identity then falls back to the kind's icon and label, and the
  // lock control is left out.
  const voice = profiles?.find(({ id }) => id === item.profile_id);
  const { id, text, audio_path, duration_seconds } = item;
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-5">
      <Identity item={item} name={voice?.name} imageUrl={voice?.image_url} />
      <section className="grid gap-1">
        <Heading>{t('clone.text_label')}</Heading>
        <p dir="auto" className="text-page-start text-base wrap-anywhere whitespace-pre-wrap">
          {text}
        </p>
      </section>
      <Facts item={item} />
      <Recipe item={item} />
      {audio_path && (
        <section className="grid grid-cols-[minmax(0,1fr)] gap-1">
          <Heading>{t('projects.generated_audio')}</Heading>
          <WaveformPlayer
            src={audioUrl(audio_path)}
            source={takeSource(id)}
            durationHint={duration_seconds ?? undefined}
            height={64}
          />
        </section>
      )}
      {voice && <LockVoice voice={voice} take={item} disabled={generating} />}
      <div className="flex flex-wrap items-center gap-2">
        <SaveTakeProfile item={item} />
        {audio_path && (
          <SaveAudioButton
            iconOnly
            url={audioUrl(audio_path)}
            mp3Url={audioMp3Url(audio_path)}
            suggestedName={`ondrelle-${id}.wav`}
          />
        )}
        <IconTool label={t('clone.history_reuse')} disabled={generating} onClick={() => reuseTake(item)}>
          <RotateCcw />
        </IconTool>
      </div>
    </div>
  );
}

const Heading = ({ children }: { children: ReactNode }) => (
  <h3 className="font-medium text-muted-foreground">{children}</h3>
);

interface IdentityProps {
  item: HistoryTake;
  /** Absent for a clip, and for a voice that was deleted since. */
  name: string | undefined;
  imageUrl: string | null | undefined;
}

function Identity({ item, name, imageUrl }: IdentityProps) {
  const { t, i18n } = useTranslation();
  const { created_at, duration_seconds, generation_time } = item;
  // A take whose mode has no row in `speechKinds` gives null; falling back to 'clone' ensures that
  // there is an icon and a label to show.
  const { icon: Mark, voice } = speechKinds[kindOfTake(item) ?? 'clone'];
  // The second entry is false unless both times are numbers. Testing the type instead of the truth
  // keeps a time of 0.
  const about = [
    formatRelative(created_at, i18n.language),
    typeof duration_seconds === 'number' &&
      typeof generation_time === 'number' &&
      t('clone.output_meta', { duration: formatLength(duration_seconds), gen: formatLength(generation_time) }),
  ];
  return (
    <div className="flex items-center gap-3">
      {name === undefined ? (
        <span className="grid size-10 shrink-0 place-items-center rounded-full bg-secondary">
          <Mark aria-hidden className="text-icon-muted" />
        </span>
      ) : (
        <ProfileAvatar name={name} imageUrl={imageUrl} className="size-10 text-xs" />
      )}
      <div className="min-w-0">
        <p className="flex items-center gap-1.5 text-base font-semibold">
          <Mark aria-hidden className="text-icon-muted" />
          <span dir="auto" className="truncate text-page-start">
            {name ?? t(voice)}
          </span>
        </p>
        <p className="flex gap-1.5 text-xs text-muted-foreground">
          <Clock aria-hidden className="mt-px size-3.5" />
          <span className="tabular-nums">{joinFacts(about)}</span>
        </p>
      </div>
    </div>
  );
}

/**
 * The seed's row depends on its type, so a seed of 0 is shown; an empty instruction gets no row.
 */
function Facts({ item }: { item: HistoryTake }) {
  const { t, i18n } = useTranslation();
  // The language that the composer is set to now, not one that belongs to the take.
  const next = useCloneSetting('language');
  const label = (language: Language) => languageLabel(orAuto(language), i18n.language);
  // The default applies when `chosen_language` is undefined: the spoken language is compared
  // instead. For example, a take spoken in 'English' with 'Auto' chosen shows English, and has no
  // note below it while the composer is on 'Auto', because the choices are compared and not the
  // result.
  const { language, chosen_language: chosen = language, seed, instruct } = item;
  return (
    <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-2 [&>dd]:text-end [&>dt]:text-muted-foreground">
      <dt>{t('clone.language')}</dt>
      <dd title={t('clone.take_language_used')}>
        {label(language)}
        {!sameLanguage(chosen, next) && (
          <span className="block text-xs text-muted-foreground">
            {t('clone.take_language_next', { language: label(next) })}
          </span>
        )}
      </dd>
      {typeof seed === 'number' && (
        <>
          <dt>{t('clone.seed_label')}</dt>
          <dd className="tabular-nums">{seed}</dd>
        </>
      )}
      {instruct && (
        <>
          <dt>{t('clone.style')}</dt>
          <dd dir="auto" className="truncate" title={describedVoice(t, instruct)}>
            {describedVoice(t, instruct)}
          </dd>
        </>
      )}
    </dl>
  );
}

/** The settings that made it, as far as they are remembered here. */
function Recipe({ item }: { item: HistoryTake }) {
  const { t } = useTranslation();
  // For a take that isn't remembered this holds only its text, language, voice and the default
  // emotion and direction. None of those fills a cell below, so the whole section is left out.
  const settings = takeSettings(item);
  const { duration, denoise, postprocess } = settings;
  const yesNo = (on: boolean) => (on ? t('common.yes') : t('common.no'));
  // Each label is also the React key of its cell, so no two settings may share one.
  const cells: [label: string, value: string | number][] = [];
  for (const [key, label] of NUMERIC_SETTINGS) {
    const value = settings[key];
    // The type test leaves out settings that aren't remembered but keeps a value of 0.
    if (typeof value === 'number') cells.push([t(label), value]);
  }
  // Undefined means not remembered, and gives no cell. Any other falsy duration is shown as
  // automatic: 12 shows 12, while null or 0 shows the word for auto.
  if (duration !== undefined) cells.push([t('clone.duration'), duration || t('clone.auto')]);
  // Compared with undefined so that a remembered false still appears, as "no"; a plain truth test
  // would drop it.
  if (denoise !== undefined) cells.push([t('clone.denoise'), yesNo(denoise)]);
  if (postprocess !== undefined) cells.push([t('clone.postprocess'), yesNo(postprocess)]);
  if (cells.length === 0) return null;
  return (
    <Disclosure
      label={
        <>
          <SlidersHorizontal aria-hidden />
          {t('clone.production_overrides')}
        </>
      }
    >
      <dl className="grid grid-cols-2 gap-x-4 gap-y-2 pt-2">
        {cells.map(([label, value]) => (
          <div key={label}>
            <dt className="text-xs text-muted-foreground">{label}</dt>
            <dd className="tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
    </Disclosure>
  );
}
