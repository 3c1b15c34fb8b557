import type { ReactNode } from 'react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { Verbatim } from '#page/components/verbatim.tsx';
import { useTranslation } from '#page/i18n/index.ts';

interface EngineDetailsProps {
  detail?: string | undefined;
  /** A command for a terminal. */
  snippet?: string | undefined;
  docsUrl?: string | undefined;
  tools?: ReactNode;
}

/** What unfolds below an engine: how to get it to run, and the tools for it. */
export function EngineDetails({ detail, snippet, docsUrl, tools }: EngineDetailsProps) {
  const { t } = useTranslation();
  if (!detail && !snippet && !docsUrl && !tools) return null;
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-3 py-3">
      {detail && <p className="text-xs text-muted-foreground wrap-anywhere">{detail}</p>}
      {snippet && <Verbatim>{snippet}</Verbatim>}
      {(docsUrl || tools) && (
        <div className="flex flex-wrap items-center gap-2">
          {tools}
          <ExternalLink href={docsUrl}>{t('common.learn_more')}</ExternalLink>
        </div>
      )}
    </div>
  );
}
