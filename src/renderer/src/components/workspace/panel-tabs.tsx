import { useState, type ReactNode } from 'react';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../ui/tabs.tsx';

export type PanelView = 'controls' | 'library';

interface PanelTabsProps {
  title: string;
  controls: ReactNode;
  /** As a function it is told whether it can be seen. */
  library: ReactNode | ((visible: boolean) => ReactNode);
  libraryLabel: string;
  collapsed: boolean;
  /** The tabs stand in the panel's title row instead of a row of their own. */
  above: boolean;
  /** Given, the owner holds which of them shows; else the panel does. */
  view?: PanelView | undefined;
  onViewChange?: ((view: PanelView) => void) | undefined;
}

/** Beside the tool that folds the panel, and in a narrow page also beside the window's corner. */
const ABOVE =
  'absolute start-2 end-11 top-2.5 low:z-30 @max-[40rem]/workspace:end-[calc(3rem+14px+var(--window-controls)+var(--corner-space,0px))]';
const view = 'page-part flex flex-col';

/** A panel's two views. The second is made when it is first chosen and then stays, so that it keeps its state. */
export function PanelTabs({
  title,
  controls,
  library,
  libraryLabel,
  collapsed,
  above,
  view: controlled,
  onViewChange,
}: PanelTabsProps) {
  const [own, setOwn] = useState<PanelView>('controls');
  const [opened, setOpened] = useState(false);
  const chosen = controlled ?? own;
  if (chosen === 'library' && !opened) setOpened(true);
  const choose = (next: PanelView) => {
    setOwn(next);
    onViewChange?.(next);
  };
  return (
    <Tabs value={chosen} onValueChange={choose} className="page-part flex-1 gap-0">
      {/* One place in the document for both places on the screen, so that the focus stays where it is. */}
      <TabsList aria-label={title} activateOnFocus className={above ? ABOVE : 'mx-2 mt-3'}>
        <TabsTrigger value="controls" title={title}>
          <span className="truncate">{title}</span>
        </TabsTrigger>
        <TabsTrigger value="library" title={libraryLabel}>
          <span className="truncate">{libraryLabel}</span>
        </TabsTrigger>
      </TabsList>
      <TabsContent value="controls" keepMounted className={view}>
        {controls}
      </TabsContent>
      {opened && (
        <TabsContent value="library" keepMounted className={view}>
          {typeof library === 'function' ? library(chosen === 'library' && !collapsed) : library}
        </TabsContent>
      )}
    </Tabs>
  );
}
