/*
 * Describes an audio blob by its size and, once its head has been parsed, by sample rate,
 * channels, bits and encoding. `useWavInfo` reads the head in an effect, and the component draws
 * again when the facts arrive. Until then, or if they can't be read, the size stands alone.
 */
import { useEffect, useState } from 'react';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readWavInfo, type WavInfo } from '#page/lib/audio/wav-info.ts';
import { figure } from '#page/lib/format/figure.ts';

/** The facts stand at the head of the file. */
const HEAD_BYTES = 65_536;

function useWavInfo(blob: Blob): WavInfo | null {
  const [read, setRead] = useState<{ blob: Blob; info: WavInfo | null }>();
  useEffect(() => {
    // Cleared on unmount or when another blob comes, so that a slow read can't overwrite a newer
    // one.
    let current = true;
    const keep = (info: WavInfo | null) => {
      if (current) setRead({ blob, info });
    };
    // `slice` stops at the end of a shorter blob, and a long take isn't loaded whole for its
    // header.
    const head = blob.slice(0, HEAD_BYTES).arrayBuffer();
    head.then(readWavInfo).then(keep, () => keep(null));
    return () => {
      current = false;
    };
  }, [blob]);
  // On the first render with a new blob the state still holds the old one's facts; comparing blobs
  // keeps them from showing.
  return read?.blob === blob ? read.info : null;
}

/** What kind of file a take is; short, with the rest under the pointer, where it is `compact`. */
export function AudioFileDetails({ blob, compact = false }: { blob: Blob; compact?: boolean }) {
  const { t } = useTranslation();
  const info = useWavInfo(blob);
  // Bytes to mebibytes: 1,572,864 / 1,048,576 = 1.5.
  const size = figure(blob.size / 2 ** 20, 2);
  const all = info
    ? t('cloneQuality.fileInfo', {
        size,
        rate: info.sampleRate / 1000,
        channels: info.channels,
        bits: info.bits,
        encoding: info.encoding === 'float' ? t('cloneQuality.float') : info.encoding,
      })
    : t('cloneQuality.fileSize', { size });
  if (!compact) return <p>{all}</p>;
  if (!info) return <bdi>{all}</bdi>;
  return (
    <Tooltip>
      <TooltipTrigger
        render={
          <button
            type="button"
            aria-label={all}
            className="cursor-default rounded-sm underline decoration-dotted underline-offset-3"
          />
        }
      >
        <bdi>{t('cloneQuality.sampleRate', { rate: info.sampleRate / 1000 })}</bdi>
      </TooltipTrigger>
      <TooltipContent surface="theme">
        <bdi>{all}</bdi>
      </TooltipContent>
    </Tooltip>
  );
}
