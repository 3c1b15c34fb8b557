/*
 * Offers the model packs, and in the advanced view also the whole library and the settings of one
 * model family at a time. The late-loaded parts are built once at module level from the settings
 * pages, so each keeps its identity between renders. What is ready, offline or missing comes from
 * the wizard; only the chosen family is held here.
 */
import { useState, type ComponentType } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { ModelStoreShownContext } from '#page/features/models/families/model-store-shown.ts';
import { ModelLibrary } from '#page/features/models/packs/model-library.tsx';
import { PerformanceModelPacks } from '#page/features/models/packs/performance-model-packs.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { modelFamilies, type ModelFamily } from '#shared/wire/models.ts';
import { settingsPages } from '../settings/pages.ts';
import { loadSections } from '../settings/sections.tsx';

/** Each family's page of the settings. */
const familyParts = settingsPages
  .flatMap(({ below = [] }) => below)
  .map((page): [address: string, Part: ComponentType] => [page.to, latePart(() => loadSections(page))]);

interface ModelStepProps {
  /**
   * Switching this off unmounts FamilyModels, so the next time it opens on "tts" again.
   */
  advanced: boolean;
  /** Speech can be made with what is there. */
  ready: boolean;
  /**
   * Only handed on to the packs; this step doesn't check the connection itself.
   */
  offline: boolean;
  /** Names what is not. */
  missing: string | null;
}

/** The first models. */
export function ModelStep({ advanced, ready, offline, missing }: ModelStepProps) {
  return (
    <>
      <PerformanceModelPacks compact={!advanced} optional={ready} offline={offline} />
      {missing && <output className="text-xs text-muted-foreground">{missing}</output>}
      {advanced && (
        <>
          <ModelLibrary />
          <FamilyModels />
        </>
      )}
    </>
  );
}

/**
 * Matches the chosen family to its settings page by address: "tts" picks the part at
 * "/settings/models/tts", and a family without such a page shows nothing below the buttons. The
 * group works with a list of values, so pressing the chosen button again can give an empty one;
 * that is ignored, and one family stays chosen.
 */
function FamilyModels() {
  const { t } = useTranslation();
  const [family, setFamily] = useState<ModelFamily>('tts');
  return (
    <>
      <ToggleGroup
        aria-label={t('modelSettings.models')}
        className="max-w-full flex-wrap"
        value={[family]}
        onValueChange={([next]) => next && setFamily(next as ModelFamily)}
      >
        {modelFamilies.map((name) => (
          <ToggleGroupItem key={name} value={name}>
            {t(`engineSidebar.${name}`)}
          </ToggleGroupItem>
        ))}
      </ToggleGroup>
      {/* Every model that can be installed stands above. */}
      <ModelStoreShownContext value>
        {familyParts.map(([address, Part]) => address === `/settings/models/${family}` && <Part key={address} />)}
      </ModelStoreShownContext>
    </>
  );
}
