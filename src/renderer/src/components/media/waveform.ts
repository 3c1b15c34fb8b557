import WaveSurfer from 'wavesurfer.js';
import { loadPeaks } from '#page/lib/audio/peaks.ts';

/**
 * The absolute form of an address, as media elements report their source. The waveform must recognise the
 * element's own source, or it would load the sound into it a second time.
 */
export function waveformUrl(src: string, base = document.baseURI) {
  try {
    return new URL(src, base).href;
  } catch {
    return src;
  }
}

/** The wave is drawn with plain colours, so the theme's are looked up where it stands. */
export function waveColors(element: HTMLElement) {
  const probe = element.appendChild(document.createElement('span'));
  const read = (color: string) => {
    probe.style.color = color;
    return getComputedStyle(probe).color;
  };
  const colors = {
    waveColor: read('var(--muted-foreground, #a3a3a3)'),
    progressColor: read('var(--primary, #4b6ee8)'),
    cursorColor: read('var(--foreground, #a3a3a3)'),
  };
  probe.remove();
  return colors;
}

interface WaveformOptions {
  container: HTMLElement;
  media: HTMLMediaElement;
  src: string;
  height: number;
  /** Told once it stands there, or can't be drawn. */
  onSettled: (drawn: boolean) => void;
}

/** Draws a clip's wave and follows its element. A clip that can't be drawn leaves the container empty. */
export function createWaveform({ container, media, src, height, onSettled }: WaveformOptions) {
  const aborted = new AbortController();
  let view: WaveSurfer | undefined;
  const draw = async () => {
    const { peaks, duration } = await loadPeaks(waveformUrl(src), aborted.signal);
    // A clip that is known already comes whether it is still wanted or not.
    aborted.signal.throwIfAborted();
    view = WaveSurfer.create({
      ...waveColors(container),
      container,
      media,
      url: media.currentSrc || waveformUrl(src),
      peaks: [peaks],
      duration,
      height,
      barWidth: 2,
      barGap: 1,
      barRadius: 2,
      cursorWidth: 1,
      normalize: true,
      interact: false,
      hideScrollbar: true,
    });
    view.on('ready', () => onSettled(true));
    view.on('error', () => onSettled(false));
  };
  draw().catch(() => {
    if (!aborted.signal.aborted) onSettled(false);
  });
  return {
    recolor: () => view?.setOptions(waveColors(container)),
    destroy() {
      aborted.abort();
      view?.destroy();
    },
  };
}
