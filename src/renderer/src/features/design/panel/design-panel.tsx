/*
 * Fills the design sidebar with the description, the saved designs, the starting points and the
 * details, and puts saving in its footer. It keeps no state: the reader feeds both the description
 * card and the footer, so that saving can wait for a pending reading. The choosing object is split
 * in two, one half for the sidebar itself and one for the section of saved designs.
 */
import { WandSparkles } from 'lucide-react';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { VoicesSidebar } from '#page/speech/library/voices-sidebar.tsx';
import { DescriptionCard } from '../description/description-card.tsx';
import type { DescriptionReader } from '../description/use-description.ts';
import { StartingPoints } from '../starting-points/starting-points.tsx';
import { Details } from './details.tsx';
import { SaveDesign } from './save-design.tsx';
import { SavedDesigns } from './saved-designs.tsx';
import type { VoiceChoosing } from './use-voice-choosing.ts';

interface DesignPanelProps {
  reader: DescriptionReader;
  /**
   * Its panel half is spread over the sidebar after the other props, so a prop of the same name in
   * it would win over those written before it.
   */
  choosing: VoiceChoosing;
}

/** What the voice is like: in words, by whole examples, or detail by detail. */
export function DesignPanel({ reader, choosing }: DesignPanelProps) {
  const { t } = useTranslation();
  return (
    <SecondarySidebar
      title={t('designWorkspace.title')}
      icon={<WandSparkles />}
      size="wide"
      tabsInHeader
      library={<VoicesSidebar />}
      libraryLabel={t('clone.savedTab')}
      {...choosing.panel}
      footer={<SaveDesign describing={reader.pending} />}
    >
      <DescriptionCard reader={reader} />
      <div className="@container px-2">
        <SavedDesigns {...choosing.section} />
        <StartingPoints />
        <Details />
      </div>
    </SecondarySidebar>
  );
}
