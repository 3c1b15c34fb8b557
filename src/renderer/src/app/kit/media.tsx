/*
 * Lays out the sound and video players in their variants, fed by two generated tones, a test clip
 * and a path named as missing. Each player or preview button has its own `source` string, even
 * where two of them share one sound. That string is how the range button reaches a player: it
 * passes 'output' to `requestPlaybackRange`, the `source` of the first waveform.
 */
import { useState } from 'react';
import { AudioPreviewButton } from '#page/components/media/audio-preview-button.tsx';
import { LevelStrip } from '#page/components/media/level-strip.tsx';
import { VideoPlayer } from '#page/components/media/video-player.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { requestPlaybackRange } from '#page/lib/audio/playback-clock.ts';
import clip from '#tests/media/clip.mp4?url';
import { toneUrl } from '#tests/support/page/tone.ts';
import { Row, Section } from './section.tsx';

/** A voice that pauses now and then. */
const murmur = () => (Math.sin(performance.now() / 900) > -0.4 ? 0.15 + Math.random() * 0.7 : 0);

/**
 * `murmur` gives the level strip either 0 or a random value from 0.15 up to just below 0.85,
 * depending on the clock at the moment it is called.
 */
export function MediaSection() {
  // The initializer function keeps the tone's URL the same across renders. At 22 seconds the tone
  // is long enough to contain the range from 5 to 7 that the button asks for.
  const [take] = useState(() => toneUrl({ seconds: 22 }));
  // The length matches the `durationHint` of 3 on the player that loads on demand, so change both
  // together.
  const [short] = useState(() => toneUrl({ seconds: 3, frequency: 330 }));
  return (
    <Section title="Sound and video">
      <WaveformPlayer src={take} source="output" height={36} />
      <WaveformPlayer src={short} source="dock:take" height={32} compact />
      <WaveformPlayer src={take} source="clone-reference" height={56} />
      <WaveformPlayer src={short} source="plain" showWaveform={false} />
      <WaveformPlayer src={short} source="later" height={32} durationHint={3} onDemand />
      <LevelStrip label="Level" level={murmur} />
      <WaveformPlayer src="/no-such-clip" source="gone" height={36} durationHint={65} />
      <Row>
        <Button variant="outline" onClick={() => requestPlaybackRange('output', 5, 7)}>
          Play 0:05 to 0:07
        </Button>
        <AudioPreviewButton src={short} source="profile-1" />
        <AudioPreviewButton src="/no-such-clip" source="profile-2" />
        <AudioPreviewButton src={short} source="profile-3" disabled disabledLabel="Choose an engine first" />
        <span className="flex w-48 items-center gap-2">
          <AudioPreviewButton src={short} source="profile-4" wave />
        </span>
      </Row>
      <div className="grid grid-cols-2 gap-4">
        <VideoPlayer src={clip} source="dub-preview" load="eager" />
        <VideoPlayer src={clip} source="dub-source-preview" load="eager" controls="compact" />
      </div>
    </Section>
  );
}
