/*
 * Draws a button that hands `request`, prefixed with `ACTION_REQUEST: `, to the repair agent.
 * Where there is no such agent it draws nothing, so callers can place it without checking first.
 */
import { Wrench } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { hasRepairAgent, openRepairAgent } from '#page/lib/repair-request.ts';

/** Hands a problem to the repair agent, which may begin at once. */
export function AgentFixButton({ request, className }: { request: string; className?: string }) {
  const { t } = useTranslation();
  if (!hasRepairAgent()) return null;
  return (
    <Button
      variant="outline"
      size="sm"
      className={className}
      onClick={() => openRepairAgent(`ACTION_REQUEST: ${request}`, true)}
    >
      <Wrench aria-hidden />
      {t('repairAgent.fix')}
    </Button>
  );
}
