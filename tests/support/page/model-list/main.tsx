/*
 * Shows a single family list with as many made-up models as the address asks for, inside the
 * providers for queries and for the interface kit.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { createRoot } from 'react-dom/client';
import '#page/styles.css';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { FamilyList } from '#page/features/models/families/family-list.tsx';
import { modelFamilyItem } from '#page/features/models/rows/model-line.tsx';
import { useModelOps } from '#page/features/models/rows/use-model-ops.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';

/**
 * The index varies the fields: model 8 is `maker-1/voice-8` with 0.08 GB, not installed, under
 * `conditions`. It also keeps each `repo_id` unique.
 */
const model = (at: number): CatalogueModel => ({
  repo_id: `maker-${at % 7}/voice-${at}`,
  label: `Voice number ${at}`,
  role: 'tts',
  size_gb: at / 100,
  installed: at % 3 === 0,
  license_info: { license_category: at % 2 ? 'commercial' : 'conditions' },
});

/** As many as the address says after its "?". */
const models = Array.from({ length: Number(location.search.slice(1)) }, (_, at) => model(at));

/**
 * A component of its own, so that the hook runs below the providers.
 */
function Models() {
  const ops = useModelOps({ trackResidency: false });
  return <FamilyList title="Speech" items={models.map((one) => modelFamilyItem({ model: one, ops }))} />;
}

createRoot(document.getElementById('root')!).render(
  <QueryClientProvider client={queryClient}>
    <KitProvider>
      <div className="@container/settings h-full overflow-y-auto">
        <Models />
      </div>
    </KitProvider>
  </QueryClientProvider>,
);
