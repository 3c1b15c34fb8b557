/*
 * Shows a tip on shaping the delivery until it is dismissed or the emotion panel is opened.
 * Whether it was seen lives in a small store filled from stored text, and marking it updates both,
 * so the tip goes at once and the next start finds the mark.
 */
import { Lightbulb, X } from 'lucide-react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { expressionCaps } from '../generation/expression-caps.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import { useLatestOutput } from '../generation/latest-output.ts';

/**
 * Under another key the earlier mark isn't found, and the tip comes back.
 */
export const EXPRESSION_TIP_KEY = 'ondrelle.clone.expression-tip.v1';
const SEEN = 'seen';

const tipStore = createStore<boolean>(() => readStored(EXPRESSION_TIP_KEY) === SEEN);

export function markExpressionTipSeen(): void {
  // The emotion panel calls this at each opening; after the first time there is nothing left to
  // write.
  if (tipStore.getState()) return;
  tipStore.setState(true, true);
  writeStored(EXPRESSION_TIP_KEY, SEEN);
}

/** After the first take, once: where its delivery can be shaped, as far as the engine lets it. */
export function ExpressionTip() {
  const { t } = useTranslation();
  const seen = useStore(tipStore);
  const { result } = useLatestOutput();
  const { emotion, tags } = expressionCaps(useEngines().activeTts);
  const [example] = tags;
  // An engine with no emotion control still gets the tip if it has a tag, and the first tag then
  // serves as the example.
  if (seen || !result || (emotion === 'none' && !example)) return null;
  const tip = emotion === 'none' && example ? t('expression.tags_hint', { example }) : t('expression.tip');
  return (
    // An offer below the same buttons goes first: together they would take the script's room.
    <div className="flex items-start gap-2 text-muted-foreground has-[~[data-slot=quality-offer]]:hidden [@media(max-height:30rem)]:hidden">
      <Lightbulb aria-hidden className="mt-0.5" />
      <output className="min-w-0 flex-1">{tip}</output>
      <IconTool label={t('common.dismiss')} size="icon-xs" className="flush-end" onClick={markExpressionTipSeen}>
        <X />
      </IconTool>
    </div>
  );
}
