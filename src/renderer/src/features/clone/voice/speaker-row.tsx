/*
 * Shows who speaks and, next to it, a switch for the panel with the voice sample. The speaker
 * button passes the wish for another voice to the parent and is disabled during generation, while
 * the switch stays usable. Whether the panel is open is read from the shared workspace state, so
 * the switch also follows changes made elsewhere.
 */
import { AudioWaveform } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setWorkspace, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { useIsGenerating } from '#page/speech/generation/generation-provider.tsx';
import { SpeakerButton } from '#page/speech/voices/speaker-button.tsx';
import { showVoiceSample } from '#page/speech/takes/take-memory.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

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
  // A clip has no saved name, so the general label for a sample takes its place.
  const name = voice?.name ?? t('cloneFlow.voice_sample');
  // Only 'voice' counts as open. With another panel showing, a press calls showVoiceSample and
  // doesn't merely close that panel.
  const sampleShown = panel === 'voice';
  return (
    <div className="flex items-center justify-between gap-2 pt-5 pb-3">
      <SpeakerButton name={name} voice={voice} disabled={isGenerating} onClick={onChange} />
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
