import { LevelStrip } from '#page/components/media/level-strip.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';

/** From here on somebody speaks. */
const SPEECH_LEVEL = 0.025;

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
  return (
    <div className={cn('grid gap-1', className)}>
      <LevelStrip label={t('recording.input_level')} level={() => level} {...(height && { className: height })} />
      {/* Not read out with each pause: the microphone would hear it. */}
      <p className="text-xs text-muted-foreground">
        {t(level >= SPEECH_LEVEL ? 'recording.input_detected' : 'recording.no_input_detected')}
      </p>
    </div>
  );
}
