import { audioSource } from './source.ts';
import { audioLoaders, MediaProvider, StudioMediaPlayer, type PlayerRef } from './studio-media-player.tsx';

export interface AudioPreviewPlayerProps {
  src: string;
  source: string;
  playerRef: PlayerRef;
  onPlaying: () => void;
  onPause: () => void;
  onEnded: () => void;
  onAutoPlayFail: () => void;
  onError: () => void;
}

/** The unseen player of a preview button: it starts by itself as soon as there is sound. */
export default function AudioPreviewPlayer({ src, source, ...props }: AudioPreviewPlayerProps) {
  return (
    <StudioMediaPlayer
      sourceKey={source}
      src={audioSource(src)}
      viewType="audio"
      load="eager"
      autoPlay
      hidden
      {...props}
    >
      <MediaProvider loaders={audioLoaders} hidden />
    </StudioMediaPlayer>
  );
}
