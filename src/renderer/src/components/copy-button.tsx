/*
 * Writes a text to the clipboard and swaps its icon for a check mark for a moment, with a hidden
 * `output` announcing the success. A failed write raises a toast instead and leaves the button as
 * it was.
 */
import { withoutMarks } from '#shared/utils/held-together.ts';
import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';
import { Button, type ButtonProps } from './ui/button.tsx';

const TOLD_MS = 2000;

interface CopyButtonProps extends Omit<ButtonProps, 'onClick' | 'children'> {
  text: string;
  /** Says what is copied, where that isn't plain. */
  label?: string;
  iconOnly?: boolean;
}

/** Puts a text on the clipboard, and says so in its own place. */
export function CopyButton({ text, label, iconOnly = false, ...props }: CopyButtonProps) {
  const { t } = useTranslation();
  const [copied, setCopied] = useState(false);
  const name = label ?? t('transcriptions.copy');

  // The timer starts when `copied` turns true. Copying again while the check mark shows changes no
  // state, so it doesn't extend the time: after copies at 0 and 1500 ms the mark still goes at
  // 2000 ms. The cleanup stops the timer on unmount.
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), TOLD_MS);
    return () => clearTimeout(timer);
  }, [copied]);

  const copy = () =>
    void navigator.clipboard.writeText(withoutMarks(text)).then(
      () => setCopied(true),
      () => toast.error(t('transcriptions.copy_failed')),
    );
  return (
    <>
      <Button
        variant={iconOnly ? 'ghost' : 'secondary'}
        size={iconOnly ? 'icon-sm' : 'sm'}
        {...(iconOnly && { 'aria-label': name, title: name })}
        onClick={copy}
        {...props}
      >
        {copied ? <Check aria-hidden /> : <Copy aria-hidden />}
        {!iconOnly && name}
      </Button>
      <output className="sr-only">{copied && t('transcriptions.copied')}</output>
    </>
  );
}
