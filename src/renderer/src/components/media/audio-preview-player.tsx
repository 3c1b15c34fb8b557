/*
 * Plays a sample without visible controls and, if given a box, draws its wave there. The player
 * reports its media element once it has a provider, and only then can the wave be built on it.
 */
import { useEffect, useState, type RefObject } from 'react';
import { useTheme } from '#page/lib/theme/theme.ts';
import { audioSource } from './source.ts';
import {
  audioElement,
  audioLoaders,
  MediaProvider,
  StudioMediaPlayer,
  type PlayerRef,
} from './studio-media-player.tsx';
import { createWaveform } from './waveform.ts';

export interface AudioPreviewPlayerProps {
  src: string;
  source: string;
  playerRef: PlayerRef;
  /** Where the sample's wave is drawn, if anywhere. */
  waveBox?: RefObject<HTMLElement | null> | undefined;
  onPlaying: () => void;
  onPause: () => void;
  onEnded: () => void;
  onAutoPlayFail: () => void;
  onError: () => void;
}

/** The unseen player of a preview button: it starts by itself as soon as there is sound. */
export default function AudioPreviewPlayer({ src, source, waveBox, ...props }: AudioPreviewPlayerProps) {
  // Kept as state and not as a ref, because the element arrives after the first render and must
  // set off the effect below.
  const [media, setMedia] = useState<HTMLMediaElement | null>(null);
  const { theme, paletteId } = useTheme();
  useEffect(() => {
    const container = waveBox?.current;
    if (!container || !media) return;
    const wave = createWaveform({ container, media, src, height: container.clientHeight, onSettled: () => {} });
    // `theme` and `paletteId` aren't read in the effect; they are listed so that the wave is
    // destroyed and drawn anew when the colours change.
    return () => wave.destroy();
  }, [waveBox, media, src, theme, paletteId]);
  return (
    <StudioMediaPlayer
      sourceKey={source}
      src={audioSource(src)}
      viewType="audio"
      load="eager"
      autoPlay
      hidden
      onProviderChange={(provider) => setMedia(audioElement(provider))}
      {...props}
    >
      <MediaProvider loaders={audioLoaders} hidden />
    </StudioMediaPlayer>
  );
}
