/*
 * Shows a hint about expression once there is a first result, until it is dismissed. Whether it
 * was seen lives in a module-wide store, which is filled from storage and written back by
 * markExpressionTipSeen, so other code can retire the tip as well.
 */
import { Lightbulb, X } from 'lucide-react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import { useLatestOutput } from '../generation/latest-output.ts';

export const EXPRESSION_TIP_KEY = 'ondrelle.clone.expression-tip.v1';
const SEEN = 'seen';

/**
 * Storage is read once, when the module loads; from then on this store is what the component
 * follows.
 */
const tipStore = createStore<boolean>(() => readStored(EXPRESSION_TIP_KEY) === SEEN);

export function markExpressionTipSeen(): void {
  // Repeated calls end here and don't write to storage again.
  if (tipStore.getState()) return;
  // The second true replaces the state whole, as it is a bare boolean without fields to merge.
  tipStore.setState(true, true);
  writeStored(EXPRESSION_TIP_KEY, SEEN);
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
      <IconTool label={t('common.dismiss')} size="icon-xs" className="flush-end" onClick={markExpressionTipSeen}>
        <X />
      </IconTool>
    </div>
  );
}
