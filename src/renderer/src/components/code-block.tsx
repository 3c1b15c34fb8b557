import { useId, type ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { CopyButton } from './copy-button.tsx';

interface CodeBlockProps {
  title: string;
  /** What to do with it. */
  description?: ReactNode;
  code: string;
  /** What Copy takes, where it isn't just what shows. */
  copied?: string;
  /** Further tools, beside Copy. */
  actions?: ReactNode;
}

/** Lines to be taken over word for word, into a terminal or a file. */
export function CodeBlock({ title, description, code, copied = code, actions }: CodeBlockProps) {
  const { t } = useTranslation();
  const id = useId();
  return (
    <figure aria-labelledby={id} className="grid grid-cols-[minmax(0,1fr)] gap-2">
      <figcaption className="flex items-center gap-2">
        <div className="min-w-0 flex-1">
          <h3 id={id} className="font-medium">
            {title}
          </h3>
          {description && <p className="text-xs text-muted-foreground">{description}</p>}
        </div>
        <CopyButton text={copied} aria-label={t('twilioIntegration.copyLabel', { label: title })} />
        {actions}
      </figcaption>
      <pre
        dir="ltr"
        // Long lines are scrolled by keyboard too.
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
        tabIndex={0}
        aria-labelledby={id}
        className="overflow-x-auto rounded-lg bg-code-background px-4 py-3.5 font-mono text-xs leading-5 text-code-foreground"
      >
        {code}
      </pre>
    </figure>
  );
}
