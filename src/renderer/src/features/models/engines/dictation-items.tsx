/*
 * Merges two sources into the rows for dictation: the models named by the dictation settings and
 * those of the catalogue. Each model from the settings is matched with its catalogue entry, which
 * brings the download and its progress; without an entry it gets a plain row. Catalogue models for
 * dictation that match nothing in the settings follow at the end.
 */
import type { Translate } from '#page/i18n/index.ts';
import type { DictationSettings } from '#page/lib/dictation/dictation-selection.ts';
import { familyModels } from '#page/lib/models/catalogue.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import type { DictationModel } from '#shared/wire/dictation.ts';
import type { FamilyListItem } from '../families/family-list-item.ts';
import { ActiveBadge, StatusBadge } from '../rows/badges.tsx';
import { modelFamilyItem } from '../rows/model-line.tsx';
import type { ModelOps } from '../rows/model-ops.ts';
import { RowControls } from '../rows/row-lines.tsx';
import { SelectButton } from '../rows/select-button.tsx';

interface DictationContext {
  settings: DictationSettings;
  /** All models: one for recordings may serve dictation, too. */
  catalogue: readonly CatalogueModel[] | undefined;
  ops: ModelOps;
  busy: boolean;
  select: (id: string) => void;
  t: Translate;
}

/**
 * Either the id or the repository is enough for a match. Both passes below use this same test, so
 * a model matched in the first is left out of the second.
 */
const isSame = (known: DictationModel, { dictation_id, repo_id }: CatalogueModel) =>
  known.id === dictation_id || known.repo_id === repo_id;

/** What dictation can use, each with its download where the catalogue knows it; then what only the catalogue knows. */
export function dictationItems({ settings, catalogue = [], ops, busy, select, t }: DictationContext): FamilyListItem[] {
  const { engine_available, model_id } = settings;
  const unavailable = <StatusBadge tone="muted">{t('modelSettings.unavailable')}</StatusBadge>;
  // Yields something falsy if there is no id, the model is not installed or the engine can't run.
  // The plain row relies on this to show the unavailable badge instead.
  const selectButton = (id: string | null | undefined, installed: boolean | undefined) =>
    id &&
    installed &&
    engine_available && <SelectButton active={id === model_id} disabled={busy} onSelect={() => select(id)} />;

  function known(one: DictationModel): FamilyListItem {
    const { id, label, repo_id } = one;
    const active = id === model_id;
    const model = catalogue.find((entry) => isSame(one, entry));
    // The catalogue's word goes first: if it says false and the settings say true, the result is
    // false and there is no select button. The settings count only where the catalogue has no
    // entry or no answer.
    const installed = model?.installed ?? one.installed;
    const choose = selectButton(id, installed);
    if (!model)
      return {
        key: `dictation:${id}`,
        anchorId: `engine-${id}`,
        name: label,
        summary: one.languages || repo_id,
        badges: active && <ActiveBadge />,
        actions: <RowControls>{choose || unavailable}</RowControls>,
        search: [label, id, repo_id],
        rank: { active, ready: one.installed, recommended: false },
      };
    // The catalogue's row is the base. Key and name are then replaced by those of the settings, so
    // that the row is called the same with or without an entry.
    const item = modelFamilyItem({ model, ops, active, select: choose, rank: { ready: installed } });
    return {
      ...item,
      key: `dictation:${id}`,
      name: label,
      badges: (
        <>
          {item.badges}
          {!engine_available && unavailable}
        </>
      ),
    };
  }

  // The settings' models keep their order and come first. Without the filter, a model known to
  // both sources would have two rows.
  return [
    ...settings.models.map(known),
    ...familyModels(catalogue, 'dictation')
      .filter((model) => !settings.models.some((one) => isSame(one, model)))
      .map((model) =>
        modelFamilyItem({
          model,
          ops,
          active: model.dictation_id === model_id,
          select: selectButton(model.dictation_id, model.installed),
        }),
      ),
  ];
}
