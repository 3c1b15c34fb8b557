/*
 * Shows the design that was set aside as a single entry, to be taken up again or dropped, and
 * draws nothing while there is none.
 */
import { WandSparkles } from 'lucide-react';
import { SetAside } from '#page/components/voices/set-aside.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { designInstruct } from '#page/lib/voices/design-draft.ts';
import { takeUpDesign } from '#page/lib/voices/design-draft-store.ts';
import { dropDesignAside, useDesignAside } from '#page/lib/voices/designs-aside.ts';
import { describedVoice } from '#page/speech/voices/detail-label.ts';

/** The voice that was being designed when another took its place. */
export function UnsavedDesign() {
  const { t } = useTranslation();
  const design = useDesignAside();
  if (!design) return null;
  const { draft } = design;
  // Second choice for the entry's name: a description that isn't blank comes first, then these
  // details put into words, and the draft's text if there are none.
  const details = designInstruct(draft, 'tags');
  return (
    <div className="pb-2">
      <SetAside
        icon={<WandSparkles aria-hidden />}
        label={t('designWorkspace.resume')}
        name={draft.description.trim() || (details && describedVoice(t, details)) || draft.text}
        removeLabel={t('designWorkspace.forget')}
        onResume={takeUpDesign}
        onRemove={dropDesignAside}
      />
    </div>
  );
}
