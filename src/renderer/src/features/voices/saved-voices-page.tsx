/*
 * Lays out the page of saved voices: a header with the ways to get more voices, the scrolling
 * list, and the editor pane beside them. The list and the editor come from shared speech modules;
 * this page mainly connects them and gives the list its scrolling element.
 */
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useScrollBox } from '#page/lib/layout/use-scroll-box.ts';
import { SavedVoices } from '#page/speech/library/saved-voices.tsx';
import { useClosingKey } from '#page/speech/library/use-closing-key.ts';
import { WaysToVoices } from '#page/speech/library/ways-to-voices.tsx';
import { useEditorPane } from '#page/speech/voices/use-editor-pane.tsx';

/** All saved voices, to look through and to look after. */
export function SavedVoicesPage() {
  const { t } = useTranslation();
  // setBox serves as the ref of the scrolling element, and box hands that element on to
  // SavedVoices, so both must belong to the same div.
  const [box, setBox] = useScrollBox();
  const editor = useEditorPane();
  useClosingKey();
  return (
    <div className="flex page-part flex-1">
      <div className="@container/list flex min-w-0 flex-1 flex-col">
        <WorkspaceHeader>
          <h1 className="me-auto">{t('clone.saved_profiles')}</h1>
          <WaysToVoices compact />
        </WorkspaceHeader>
        <div ref={setBox} className="relative page-scroll flex-1 px-3">
          <SavedVoices library scrollBox={box} />
        </div>
      </div>
      {editor}
    </div>
  );
}
