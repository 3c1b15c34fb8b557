/*
 * Shows the dictation models as a list below the switch for dictation itself. Settings and
 * catalogue are read here and turned into rows by dictationItems; a click on a row comes back
 * through choose, which saves the model and leaves busy and failure to the selection.
 */
import { useTranslation } from '#page/i18n/index.ts';
import { changeDictation, useDictationSettings } from '#page/lib/dictation/dictation-selection.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { familyIcons } from '#page/lib/models/families.ts';
import { ReadError } from '../families/catalogue-error.tsx';
import { FamilyList } from '../families/family-list.tsx';
import { FooterError } from '../families/footer-error.tsx';
import { useSelection } from '../families/use-selection.ts';
import { useModelOps } from '../rows/use-model-ops.tsx';
import { dictationItems } from './dictation-items.tsx';
import { DICTATION_KEYS, DictationSwitch } from './dictation-switch.tsx';

const Icon = familyIcons.dictation;

/** Whether there is dictation, and the model that writes it down. */
export function DictationList() {
  const { t } = useTranslation();
  const { data: settings, error, isError, refetch } = useDictationSettings();
  const { data: catalogue } = useModelCatalogue();
  const ops = useModelOps();
  const selection = useSelection(DICTATION_KEYS);

  // The selection is handed the chosen id as active, since the result of the change itself is not
  // passed on.
  const choose = (id: string) =>
    selection.run(async () => {
      // Choosing a model also switches dictation on, within the same change. A model picked while
      // the switch is off would otherwise be saved without being used.
      await changeDictation({ model_id: id, enabled: true });
      return { active: id };
    });
  return (
    <>
      <FamilyList
        title={t('engineSidebar.dictation')}
        icon={<Icon />}
        header={<DictationSwitch />}
        items={
          settings &&
          dictationItems({
            settings,
            catalogue: catalogue?.models,
            ops,
            busy: selection.busy,
            // The promise is dropped on purpose: a failure reaches the page through
            // selection.failed in the footer.
            select: (id) => void choose(id),
            t,
          })
        }
        error={isError && <ReadError error={error} onRetry={refetch} />}
        footer={<FooterError detail={selection.failed ?? null} onDismiss={selection.clearFailure} />}
      />
      {ops.confirmDialog}
    </>
  );
}
