/*
 * Offers the settings of a single line: speaker, voice, volume, speed, direction and times. There
 * is no save step; each choice or accepted input is written to the dub session at once, and the
 * controls show what comes back through `line`. What the rows have in common, such as the lock,
 * the speakers and the voices, is read from the context that the line list provides.
 */
import { Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { SpeakerDot } from '#page/components/speaker-dot.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Toggle } from '#page/components/ui/toggle.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { nextDubSpeakerId } from '#page/lib/dubbing/cast.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import { editDubSegment, setDubSegmentsSpeaker } from '#page/lib/dubbing/line-edits.ts';
import type { DubLine } from '#page/lib/dubbing/line.ts';
import { LineNumber } from './line-number.tsx';
import { useLineSetting } from './line-setting.ts';
import { LineTime } from './line-time.tsx';

interface ChoicesProps {
  /**
   * Used twice: as visible text, hidden from screen readers, and as the name of the group, so that
   * it is announced once.
   */
  label: string;
  children: ReactNode;
}

/** The label stands in the speaker's column, the choices under the words. */
const Choices = ({ label, children }: ChoicesProps) => (
  <>
    <span aria-hidden className="pt-1 text-muted-foreground">
      {label}
    </span>
    <div role="group" aria-label={label} className="flex max-h-32 flex-wrap gap-1.5 overflow-y-auto p-0.5">
      {children}
    </div>
  </>
);

/**
 * Shared by the speaker and voice toggles. The width is capped because names can be of any length;
 * the text inside is truncated to fit.
 */
const chip = 'h-7 max-w-48 rounded-full px-2.5 text-xs';

interface LineOptionsProps {
  line: DubLine;
  /**
   * The place of the line in the list, handed on to both time fields.
   */
  index: number;
}

/** Who says a line, in which voice, how and when. */
export function LineOptions({ line, index }: LineOptionsProps) {
  const { t } = useTranslation();
  const { locked, speakers, voices } = useLineSetting();
  // Stands as the placeholder of the speed field, and having a placeholder is what lets
  // `LineNumber` accept an empty field. With a session speed of 1.2, clearing a line's 1.5 stores
  // undefined and the field shows 1.2 as a hint. Volume has no placeholder, so clearing it changes
  // nothing and the old value returns when the field is left.
  const sessionSpeed = useDub(({ speed }) => speed ?? 1);
  const { id } = line;
  // Serves the toggles and the button for a new speaker. The toggles ignore the pressed state they
  // are given, so clicking the current speaker assigns the same one again and never leaves the
  // line without one. The id of a new speaker is worked out at the click, from the segments as
  // they are then.
  const speakAs = (speaker: string) => setDubSegmentsSpeaker(new Set([id]), speaker);
  // `Choices` yields two siblings without a wrapper, so that its label and its toggles fall into
  // the two columns of this grid. The voices are left out altogether if there are none.
  return (
    <div className="grid [--pressed:color-mix(in_oklab,var(--secondary),var(--foreground)_12%)] grid-cols-[6rem_minmax(0,1fr)] items-start gap-y-2 pt-3 pb-1 @min-[56rem]/lines:grid-cols-[12.5rem_minmax(0,1fr)]">
      <Choices label={t('dub.speaker_label')}>
        {speakers.map((speaker, place) => (
          <Toggle
            key={speaker}
            variant="outline"
            className={chip}
            disabled={locked}
            pressed={speaker === line.speaker_id}
            onPressedChange={() => speakAs(speaker)}
          >
            <SpeakerDot place={place} />
            <bdi className="truncate">{speaker}</bdi>
          </Toggle>
        ))}
        <Button
          variant="ghost"
          size="sm"
          className="text-xs"
          disabled={locked}
          onClick={() => speakAs(nextDubSpeakerId(dubSession.getState().segments))}
        >
          <Plus aria-hidden />
          {t('dub.new_speaker')}
        </Button>
      </Choices>
      {voices.length > 0 && (
        <Choices label={t('dub.casting_voices')}>
          {voices.map((voice) => (
            <Toggle
              key={voice.id}
              variant="outline"
              className={`${chip} ps-1`}
              disabled={locked}
              pressed={voice.id === line.profile_id}
              onPressedChange={() => editDubSegment(id, { profile_id: voice.id })}
            >
              <ProfileAvatar name={voice.name} imageUrl={voice.image_url} className="size-5 text-[0.5rem]" />
              <bdi className="truncate">{voice.name}</bdi>
            </Toggle>
          ))}
        </Choices>
      )}
      <div className="col-span-full flex flex-wrap gap-x-3 gap-y-2 @min-[56rem]/lines:col-start-2">
        <LineNumber
          label={t('player.volume')}
          value={line.gain ?? 1}
          min={0}
          max={2}
          step={0.1}
          disabled={locked}
          onChange={(gain) => editDubSegment(id, { gain })}
        />
        <LineNumber
          label={t('clone.speed')}
          value={line.speed}
          placeholder={String(sessionSpeed)}
          min={0.5}
          max={2}
          step={0.05}
          disabled={locked}
          onChange={(speed) => editDubSegment(id, { speed })}
        />
        <Field className="min-w-40 flex-1">
          <FieldLabel className="text-xs">{t('tools.direction')}</FieldLabel>
          <Input
            dir="auto"
            disabled={locked}
            value={line.direction ?? ''}
            onValueChange={(direction) => editDubSegment(id, { direction })}
          />
        </Field>
        <LineTime label={t('dubWorkspace.start')} line={line} index={index} edge="start" disabled={locked} />
        <LineTime label={t('dubWorkspace.end')} line={line} index={index} edge="end" disabled={locked} />
      </div>
    </div>
  );
}
