import { AudioWaveform, ChevronDown } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setWorkspace, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { useIsGenerating } from '#page/speech/generation/generation-provider.tsx';
import { showVoiceSample } from '#page/speech/takes/take-memory.ts';

interface SpeakerRowProps {
  /** Without one the clip is the voice. */
  voice: VoiceProfile | undefined;
  onChange: () => void;
}

/** Who speaks: above the words. In a narrow page the name comes before the labels. */
export function SpeakerRow({ voice, onChange }: SpeakerRowProps) {
  const { t } = useTranslation();
  const { panel } = useWorkspace();
  const isGenerating = useIsGenerating();
  const name = voice?.name ?? t('cloneFlow.voice_sample');
  const sampleShown = panel === 'voice';
  return (
    <div className="flex items-center justify-between gap-2 pt-5 pb-3">
      <Button
        variant="ghost"
        aria-label={`${t('cloneFlow.change_voice')}: ${name}`}
        title={t('cloneFlow.change_voice')}
        disabled={isGenerating}
        focusableWhenDisabled
        className="-ms-px h-11 min-w-0 shrink gap-2.5 rounded-full ps-0 pe-2 text-base font-semibold"
        onClick={onChange}
      >
        <ProfileAvatar name={name} imageUrl={voice?.image_url} className="size-9 text-xs" />
        <span className="truncate">
          <span className="hidden font-normal text-muted-foreground @min-[24rem]:inline">
            {t('clone.voice_kicker')} ·{' '}
          </span>
          <bdi>{name}</bdi>
        </span>
        <ChevronDown aria-hidden />
      </Button>
      <Button
        variant="ghost"
        size="sm"
        className="flush-end text-muted-foreground hover:text-foreground aria-expanded:bg-transparent aria-expanded:text-foreground"
        aria-expanded={sampleShown}
        aria-label={t('cloneFlow.voice_sample')}
        title={t('cloneFlow.voice_sample')}
        onClick={() => (sampleShown ? setWorkspace({ panel: null }) : showVoiceSample())}
      >
        <AudioWaveform aria-hidden />
        <span className="hidden @min-[24rem]:inline">{t('cloneFlow.voice_sample')}</span>
      </Button>
    </div>
  );
}
