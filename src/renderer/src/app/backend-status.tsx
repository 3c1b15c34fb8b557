/*
 * Shows the backend's stage as a coloured dot and a translated text, with the message after them
 * if there is one. The stage picks its row from a fixed table.
 */
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { cn } from '#page/lib/cn.ts';
import type { BackendStage } from '#shared/wire/backend.ts';

/**
 * The Record type demands a row for each stage, so a new one without a look fails to compile.
 * port_in_use looks the same as failed; only data-stage and the message can differ.
 */
const LOOKS: Record<BackendStage, { text: PlainKey; dot: string }> = {
  idle: { text: 'backend.idle', dot: 'bg-icon-muted' },
  attaching: { text: 'backend.attaching', dot: 'bg-warning' },
  starting: { text: 'backend.starting', dot: 'bg-warning' },
  installing: { text: 'backend.installing', dot: 'bg-warning' },
  setup_required: { text: 'backend.setup_required', dot: 'bg-warning' },
  ready: { text: 'backend.ready', dot: 'bg-success' },
  unresponsive: { text: 'backend.unresponsive', dot: 'bg-warning' },
  failed: { text: 'backend.pill_failed', dot: 'bg-error' },
  crashed: { text: 'backend.crashed', dot: 'bg-error' },
  port_in_use: { text: 'backend.pill_failed', dot: 'bg-error' },
};

/** How the speech backend is, in one line that follows it. */
export function BackendStatusLine() {
  const { t } = useTranslation();
  const { stage, message } = useBackendStatus();
  const { text, dot } = LOOKS[stage];
  // An output element is a polite live region: screen readers can announce a new stage without
  // moving the focus.
  return (
    <output data-stage={stage} className="flex items-center gap-2 text-muted-foreground">
      <span className={cn('size-2 shrink-0 rounded-full', dot)} />
      <span className="font-medium text-foreground">{t(text)}</span>
      {message && <span className="truncate">{message}</span>}
    </output>
  );
}
