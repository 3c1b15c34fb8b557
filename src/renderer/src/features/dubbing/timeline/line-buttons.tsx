/*
 * Draws the play and preview buttons over the block of one timeline line. The layer gets its place
 * and size as percentages of the track, worked out from the line's times, while the width in
 * pixels decides which buttons fit. The layer lets the pointer through to what lies beneath, and
 * the buttons take it back for themselves.
 */
import { Headphones, Play } from 'lucide-react';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { Timing } from '#page/lib/dubbing/timeline.ts';
import { BLOCK_PLACE } from './line-blocks.tsx';
import { share, WIDE_ENOUGH } from './measures.ts';

interface LineButtonsProps {
  line: Timing & { id: string };
  number: number;
  duration: number;
  /** In pixels. */
  width: number;
  /**
   * Id of the line whose preview is under way, or null. Any id disables the button, but the
   * spinner shows just on the line it names.
   */
  previewing: string | null;
  onPlay: () => void;
  onPreview: (() => void) | undefined;
}

/**
 * `props` are spread last, so a `className` passed in would replace the one that takes the pointer
 * back.
 */
const Tool = ({ label, ...props }: ButtonProps & { label: string }) => (
  <Button variant="ghost" size="icon-xs" aria-label={label} title={label} className="pointer-events-auto" {...props} />
);

/** Lies on the selected line's block, where it is wide enough. */
export function LineButtons({ line, number, duration, width, previewing, onPlay, onPreview }: LineButtonsProps) {
  const { t } = useTranslation();
  // The limits themselves don't count: a block of 60 pixels gets no buttons, one of 80 gets play
  // alone, and one of 101 gets both if `onPreview` is given.
  if (width <= WIDE_ENOUGH.play) return null;
  return (
    <div
      className={cn(BLOCK_PLACE, 'pointer-events-none z-10 flex items-center justify-end pe-2')}
      style={{ left: share(line.start, duration), width: share(line.end - line.start, duration) }}
    >
      <Tool label={t('common.named', { action: t('player.play'), name: number })} onClick={onPlay}>
        <Play aria-hidden className="fill-current" />
      </Tool>
      {onPreview && width > WIDE_ENOUGH.preview && (
        <Tool
          label={t('dub.live_preview')}
          disabled={previewing !== null}
          aria-busy={previewing === line.id}
          onClick={onPreview}
        >
          {previewing === line.id ? <Spinner /> : <Headphones aria-hidden />}
        </Tool>
      )}
    </div>
  );
}
