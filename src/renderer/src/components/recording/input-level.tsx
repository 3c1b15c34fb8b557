import { useEffect, useState } from 'react';
import { LevelStrip } from '#page/components/media/level-strip.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';

/** From here on somebody speaks. */
const SPEECH_LEVEL = 0.025;
/** Whoever speaks pauses, too. */
const SILENT_AFTER_MS = 3000;

interface InputLevelProps {
  /** How loud it is now, from 0 to 1. */
  level: number;
  /** Of the strip. */
  height?: string;
  className?: string;
}

/** What the microphone hears, and in words whether it hears anything. */
export function InputLevel({ level, height, className }: InputLevelProps) {
  const { t } = useTranslation();
  const heard = useHeard(level >= SPEECH_LEVEL);
  return (
    <div className={cn('grid gap-1', className)}>
      <LevelStrip label={t('recording.input_level')} level={() => level} {...(height && { className: height })} />
      {/* Not read out: the microphone would hear it. */}
      <p className="min-h-lh text-xs text-muted-foreground">
        {heard !== undefined && t(heard ? 'recording.input_detected' : 'recording.no_input_detected')}
      </p>
    </div>
  );
}

/** Whether anything comes in; undefined until that can be told. */
function useHeard(loud: boolean): boolean | undefined {
  const [heard, setHeard] = useState<boolean>();
  useEffect(() => {
    const timer = setTimeout(() => setHeard(loud), loud ? 0 : SILENT_AFTER_MS);
    return () => clearTimeout(timer);
  }, [loud]);
  return heard;
}
