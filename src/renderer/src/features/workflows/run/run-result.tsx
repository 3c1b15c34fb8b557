import { Download } from 'lucide-react';
import { useEffect, useState } from 'react';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readWavSeconds } from '#page/lib/audio/wav-info.ts';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';

/** Plays one sound of the page's own. No more than its head is read before. */
function AudioOutput({ audio, source }: { audio: Blob; source: string }) {
  const address = useObjectUrl(audio);
  const [seconds, setSeconds] = useState<number>();
  useEffect(() => {
    // What can't be read says so when it is played.
    readWavSeconds(audio).then(setSeconds, () => undefined);
  }, [audio]);
  return (
    address && <WaveformPlayer src={address} source={source} compact onDemand height={24} durationHint={seconds} />
  );
}

interface RunResultProps {
  result: string | Blob;
  /** Tells it from all other sounds. */
  source: string;
  onExport: () => void;
}

export function RunResult({ result, source, onExport }: RunResultProps) {
  const { t } = useTranslation();
  return (
    <div className="flex items-start gap-1">
      {typeof result === 'string' ? (
        <pre
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- scrolls by keyboard
          tabIndex={0}
          dir="auto"
          className="max-h-40 min-w-0 flex-1 overflow-y-auto font-sans text-page-start whitespace-pre-wrap"
        >
          {result}
        </pre>
      ) : (
        <div className="flex h-7 min-w-0 flex-1 items-center">
          <AudioOutput audio={result} source={source} />
        </div>
      )}
      <IconTool label={t('dub.export')} className="flush-end" onClick={onExport}>
        <Download />
      </IconTool>
    </div>
  );
}
