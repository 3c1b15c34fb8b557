import { CircleAlert, Pause, Play } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { beginAppActivity, type AppActivityKind } from '#page/lib/backend/activities.ts';
import { cn } from '#page/lib/cn.ts';
import { useMomentary } from '#page/lib/hooks/use-momentary.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import type { Player } from './studio-media-player.tsx';

/** Screens that only show the button don't load the player. */
const AudioPreviewPlayer = retryableLazy(() => import('./audio-preview-player.tsx'));

interface AudioPreviewButtonProps {
  src: string;
  /** Of the voice that speaks, for those who go from button to button. */
  name?: string | undefined;
  /** The playback's name, made of the kind of sample and its id. */
  source: string;
  /** Tried once when `src` fails. */
  fallbackSrc?: string | undefined;
  /** The work to count while the backend prepares the sample. */
  activity?: AppActivityKind | undefined;
  /** Called once, when a sample that has really played stops for the first time. */
  onReady?: (() => void) | undefined;
  disabled?: boolean;
  disabledLabel?: string | undefined;
  /** A round button, beside which the sample's wave appears once it has played. */
  wave?: boolean;
}

type Status = 'idle' | 'loading' | 'playing' | 'paused' | 'error';

function PreviewButton({
  src,
  name: voice,
  source,
  fallbackSrc,
  activity,
  onReady,
  disabled = false,
  disabledLabel,
  wave = false,
}: AudioPreviewButtonProps) {
  const { t } = useTranslation();
  const [status, setStatus] = useMomentary<Status>('idle');
  const [attempt, setAttempt] = useState(0);
  const [fellBack, setFellBack] = useState(false);
  const playerRef = useRef<Player>(null);
  const waveBox = useRef<HTMLSpanElement>(null);
  const sample = useRef({ played: false, reported: false });
  const endActivity = useRef<(() => void) | undefined>(undefined);
  const url = fellBack && fallbackSrc ? fallbackSrc : src;

  const release = () => {
    endActivity.current?.();
    endActivity.current = undefined;
  };
  useEffect(() => release, []);

  const settle = (next: Status) => {
    release();
    setStatus(next);
  };
  const start = () => {
    if (activity) endActivity.current ??= beginAppActivity(activity);
    setAttempt(attempt + 1);
    setStatus('loading');
  };
  const stopped = () => {
    setStatus('paused');
    if (!sample.current.played || sample.current.reported) return;
    sample.current.reported = true;
    onReady?.();
  };
  const failed = () => {
    if (!fellBack && fallbackSrc && fallbackSrc !== src) setFellBack(true);
    else settle('error');
  };

  const play = <Play className={wave ? 'solid' : undefined} />;
  const hear = voice ? t('common.named', { action: t('clone.preview_voice'), name: voice }) : t('clone.preview_voice');
  const states = {
    idle: { icon: play, label: hear, press: start },
    loading: {
      icon: <Spinner />,
      label: `${t('common.loading')} · ${t('common.cancel')}`,
      press: () => settle('idle'),
    },
    playing: {
      icon: <Pause className={wave ? 'solid' : undefined} />,
      label: t('player.pause'),
      press: () => playerRef.current?.pause().catch(() => {}),
    },
    paused: {
      icon: play,
      label: hear,
      press: () => playerRef.current?.play().catch(() => setStatus('error')),
    },
    error: {
      icon: <CircleAlert className="text-destructive-foreground" />,
      label: `${t('player.unavailable')} · ${t('common.retry')}`,
      press: start,
    },
  };
  const { icon, label, press } = states[status];
  const name = (disabled && disabledLabel) || label;

  return (
    <>
      <Button
        variant="ghost"
        size={wave ? 'icon-sm' : 'icon-xs'}
        className={cn(
          wave && 'rounded-full bg-foreground/11 hover:bg-foreground/16',
          status === 'playing' && (wave ? 'bg-foreground/16' : 'bg-(--pressed)'),
        )}
        title={name}
        aria-label={name}
        aria-busy={status === 'loading'}
        data-active={status === 'idle' || status === 'paused' ? undefined : ''}
        disabled={disabled}
        onClick={() => void press()}
      >
        {icon}
      </Button>
      {wave && (
        <span
          ref={waveBox}
          aria-hidden
          // Grey again once it is over: this one was heard.
          className={cn(
            'h-6 min-w-0 flex-1 transition-[opacity,filter]',
            status !== 'playing' && 'opacity-60 grayscale',
          )}
        />
      )}
      {status !== 'idle' && (
        <LazyBoundary key={`${url}:${attempt}`} fallback={null} onError={() => settle('error')}>
          <AudioPreviewPlayer
            src={url}
            source={source}
            playerRef={playerRef}
            waveBox={wave ? waveBox : undefined}
            onPlaying={() => {
              sample.current.played = true;
              settle('playing');
            }}
            onPause={stopped}
            onEnded={stopped}
            onAutoPlayFail={() => settle('paused')}
            onError={failed}
          />
        </LazyBoundary>
      )}
    </>
  );
}

/** A small button that lets a sample be heard. Every state can be pressed: loading is cancelled, a failure retried. */
export function AudioPreviewButton(props: AudioPreviewButtonProps) {
  return <PreviewButton key={`${props.source}:${props.src}`} {...props} />;
}
