import { Pause, Play, Square, TextCursorInput } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { Dictation } from './use-dictation.ts';
import type { WaysIn } from './use-ways-in.ts';

interface DictationButtonsProps {
  ways: WaysIn;
  dictation: Dictation;
}

/** Begins a dictation, and holds and ends one that runs. */
export function DictationButtons({ ways, dictation }: DictationButtonsProps) {
  const { t } = useTranslation();
  const { busy, stage, paused, start, pause, stop, cancel } = dictation;
  if (!busy)
    return (
      <Button variant="outline" disabled={!ways.canDictate} onClick={start}>
        <TextCursorInput aria-hidden />
        <span className={ways.busy ? '@max-[40rem]:sr-only' : undefined}>{t('engineSidebar.dictation')}</span>
      </Button>
    );
  return (
    <>
      {stage === 'recording' && (
        <>
          <Button onClick={stop}>
            <Square aria-hidden className="solid size-3!" />
            {t('common.stop')}
          </Button>
          <Button variant="outline" onClick={pause}>
            {paused ? <Play aria-hidden className="solid" /> : <Pause aria-hidden className="solid" />}
            {t(paused ? 'common.resume' : 'common.pause')}
          </Button>
        </>
      )}
      <Button variant="ghost" onClick={cancel}>
        {t('common.cancel')}
      </Button>
    </>
  );
}
