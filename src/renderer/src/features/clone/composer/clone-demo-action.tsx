/*
 * Plays one fixed demo clip from the app's API behind a single play and pause button.
 * CloneDemoAction sets up a hidden audio player and passes its ref down; DemoControl reads the
 * player's state through hooks and commands it through that ref. It has to be rendered inside the
 * player, because the hooks find their player through the surrounding component.
 */
import { CircleAlert, Pause, Play } from 'lucide-react';
import { useRef, useState } from 'react';
import { audioSource } from '#page/components/media/source.ts';
import {
  audioLoaders,
  MediaProvider,
  pauseQuietly,
  playQuietly,
  StudioMediaPlayer,
  useMediaState,
  type Player,
  type PlayerRef,
} from '#page/components/media/studio-media-player.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiAddress } from '#page/lib/api/client.ts';
import * as demoRoutes from '#shared/wire/routes/demo-audio.ts';

/** Lets a cloned voice be heard before any engine is there. */
export function CloneDemoAction() {
  const player = useRef<Player>(null);
  return (
    <StudioMediaPlayer
      className="contents"
      sourceKey="clone-demo"
      src={audioSource(apiAddress(demoRoutes.clone))}
      viewType="audio"
      load="play"
      playerRef={player}
    >
      <MediaProvider loaders={audioLoaders} hidden />
      <DemoControl player={player} />
    </StudioMediaPlayer>
  );
}

function DemoControl({ player }: { player: PlayerRef }) {
  const { t } = useTranslation();
  const paused = useMediaState('paused');
  const waiting = useMediaState('waiting');
  const canPlay = useMediaState('canPlay');
  const failed = useMediaState('error') !== null;
  // Nothing is fetched before the first press, and the player doesn't call that waiting.
  const [asked, setAsked] = useState(false);
  // On the first press asked turns true while canPlay is still false, so the button reads as
  // loading at once. When canPlay arrives, just waiting counts, for instance when playback runs
  // out of data; the label then says loading, but the icon stays instead of the spinner. A failure
  // ends loading and disables the button.
  const loading = !failed && (waiting || (asked && !canPlay));
  const icon = paused ? <Play className="solid" /> : <Pause className="solid" />;
  const label = loading ? t('common.loading') : paused ? t('demo.hear_demo') : t('demo.stop_demo');
  return (
    <Button
      size="lg"
      className="w-40"
      disabled={failed}
      aria-busy={loading}
      onClick={() => {
        // Never set back: after the first press canPlay decides, so later presses change nothing
        // here.
        setAsked(true);
        if (paused) playQuietly(player.current);
        else pauseQuietly(player.current);
      }}
    >
      {failed ? <CircleAlert /> : loading && !canPlay ? <Spinner /> : icon}
      <span className="truncate">{failed ? t('player.unavailable') : label}</span>
    </Button>
  );
}
