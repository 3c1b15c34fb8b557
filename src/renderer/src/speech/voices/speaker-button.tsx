import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

interface SpeakerButtonProps extends Pick<ButtonProps, 'disabled' | 'onClick'> {
  name: string;
  voice: Pick<VoiceProfile, 'image_url'> | null | undefined;
  /** Stands in the portrait's place while the voice is none that has one. */
  mark?: ReactNode;
}

/** Who speaks, above the words; a press leads to the others. In a narrow page the name comes before the labels. */
export function SpeakerButton({ name, voice, mark, ...props }: SpeakerButtonProps) {
  const { t } = useTranslation();
  return (
    <Button
      variant="ghost"
      aria-label={`${t('cloneFlow.change_voice')}: ${name}`}
      title={t('cloneFlow.change_voice')}
      focusableWhenDisabled
      className="-ms-px h-11 min-w-0 shrink gap-2.5 rounded-full ps-0 pe-2 text-base font-semibold data-disabled:opacity-100!"
      {...props}
    >
      <Speaker name={name} voice={voice} mark={mark} />
      {!props.disabled && <ChevronDown aria-hidden />}
    </Button>
  );
}

/** The same where there are no others. */
export const SoleSpeaker = ({ name }: { name: string }) => (
  <p className="flex h-11 min-w-0 items-center gap-2.5 text-base font-semibold">
    <Speaker name={name} />
  </p>
);

function Speaker({
  name,
  voice,
  mark,
}: Pick<SpeakerButtonProps, 'name' | 'mark'> & { voice?: SpeakerButtonProps['voice'] }) {
  const { t } = useTranslation();
  return (
    <>
      {voice || !mark ? (
        <ProfileAvatar name={name} imageUrl={voice?.image_url} className="size-9 text-xs" />
      ) : (
        <span className="grid size-9 shrink-0 place-items-center rounded-full bg-foreground/11">{mark}</span>
      )}
      <span className="truncate">
        <span className="hidden font-normal text-muted-foreground @min-[24rem]:inline">
          {t('clone.voice_kicker')} ·{' '}
        </span>
        <bdi>{name}</bdi>
      </span>
    </>
  );
}
