/*
 * Shows the saved voices or the recent takes under a pair of tabs. The open tab lives in the
 * shared workspace state: a press writes it there, and `useWorkspace` brings it back as the value
 * of the tabs. Both lists stand in one scrolling box, whose element is passed to them as
 * `scrollBox`.
 */
import { History, Users } from 'lucide-react';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#page/components/ui/tabs.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useScrollBox } from '#page/lib/layout/use-scroll-box.ts';
import { setWorkspace, useWorkspace, type WorkspaceLayout } from '#page/lib/layout/workspace-layout.ts';
import { RecentTakes } from './recent-takes.tsx';
import { SavedVoices } from './saved-voices.tsx';

/** The saved voices and the recent takes, beside the pages that make speech. */
export function VoicesSidebar() {
  const { t } = useTranslation();
  const { libraryTab } = useWorkspace();
  // The element arrives through `ref={setRegion}`, so the first render has none yet and `choose`
  // must allow for that.
  const [region, setRegion] = useScrollBox();

  const choose = (chosen: WorkspaceLayout['libraryTab']) => {
    setWorkspace({ libraryTab: chosen });
    // The box outlives the change of tab; without this the new list could open at the offset where
    // the other was left.
    region?.scrollTo({ top: 0 });
  };
  return (
    <Tabs value={libraryTab} onValueChange={choose} className="page-part h-full gap-0">
      <div className="px-2 pt-3 pb-3">
        <TabsList>
          <TabsTrigger value="voices" className="icon-yields" title={t('clone.saved_profiles')}>
            <Users aria-hidden />
            <span className="truncate">{t('clone.savedTab')}</span>
          </TabsTrigger>
          <TabsTrigger value="takes" className="icon-yields" title={t('clone.history_title')}>
            <History aria-hidden />
            <span className="truncate">{t('clone.recentsTab')}</span>
          </TabsTrigger>
        </TabsList>
      </div>
      <div ref={setRegion} className="page-scroll flex-1 overflow-x-hidden overscroll-contain px-2 pb-3">
        <TabsContent value="voices">
          <SavedVoices scrollBox={region} />
        </TabsContent>
        <TabsContent value="takes">
          <RecentTakes scrollBox={region} />
        </TabsContent>
      </div>
    </Tabs>
  );
}
