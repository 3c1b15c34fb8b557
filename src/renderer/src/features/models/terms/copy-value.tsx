/*
 * Shows a shortened digest beside a button that copies the full value and then turns into a tick.
 */
import { Check, Copy } from 'lucide-react';
import { useState } from 'react';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { shortHash } from './licence-texts.ts';

/** A digest, shortened for the eye; the whole of it can be copied. */
export function CopyValue({ value }: { value: string }) {
  const { t } = useTranslation();
  const [copied, setCopied] = useState(false);
  // Where the browser offers no clipboard, the optional call skips the whole chain. A refused
  // write is swallowed too, so in both cases the icon just stays as it was.
  const copy = () =>
    void navigator.clipboard?.writeText(value).then(
      () => setCopied(true),
      () => undefined,
    );
  return (
    <span className="inline-flex items-center gap-0.5">
      <code title={value} className="font-mono text-xs">
        {shortHash(value)}
      </code>
      <IconTool
        size="icon-xs"
        className="flush-end"
        label={t(copied ? 'modelLicense.copied' : 'modelLicense.copy')}
        onClick={copy}
      >
        {copied ? <Check /> : <Copy />}
      </IconTool>
    </span>
  );
}
