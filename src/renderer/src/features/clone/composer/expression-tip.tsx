import { Lightbulb, X } from 'lucide-react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useLatestOutput } from '../generation/latest-output.ts';

export const EXPRESSION_TIP_KEY = 'ondrelle.clone.expression-tip.v1';
const SEEN = 'seen';

function readSeen(): boolean {
  try {
    return localStorage.getItem(EXPRESSION_TIP_KEY) === SEEN;
  } catch {
    return false;
  }
}

const tipStore = createStore<boolean>(readSeen);

export function markExpressionTipSeen(): void {
  if (tipStore.getState()) return;
  tipStore.setState(true, true);
  try {
    localStorage.setItem(EXPRESSION_TIP_KEY, SEEN);
  } catch {
    // It then comes back with the next start.
  }
}

/** After the first take, once: where its delivery can be shaped. */
export function ExpressionTip() {
  const { t } = useTranslation();
  const seen = useStore(tipStore);
  const { result } = useLatestOutput();
  if (seen || !result) return null;
  return (
    <div className="flex items-start gap-2 text-muted-foreground">
      <Lightbulb aria-hidden className="mt-0.5" />
      <output className="min-w-0 flex-1">{t('expression.tip')}</output>
      <Button
        variant="ghost"
        size="icon-xs"
        className="flush-end"
        aria-label={t('common.dismiss')}
        title={t('common.dismiss')}
        onClick={markExpressionTipSeen}
      >
        <X />
      </Button>
    </div>
  );
}
