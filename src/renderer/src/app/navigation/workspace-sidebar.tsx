/*
 * Lays out the navigation at the window's start in two shapes, a rail of icons or a resizable
 * sidebar, chosen by the compact flag of the sidebar state. Each shape gets a callback that sets
 * this state, so a switch goes through the state and the parent then renders the other shape. Both
 * hold the same parts in the same order: a title row, the list of workspaces, then the status bar
 * and the settings, whose arrangement depends on the platform.
 */
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { PanelLeftClose, PanelLeftOpen, Settings } from 'lucide-react';
import { BrandMark } from '#page/components/brand-mark.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { ResizeHandle } from '#page/components/workspace/resize-handle.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { appVersion, isMac } from '#page/lib/bridge.ts';
import { cn } from '#page/lib/cn.ts';
import { useWorkspaceSidebarState } from '#page/lib/layout/sidebar-state.ts';
import { MAC_TRAFFIC_LIGHTS_BAND, useTrafficLights } from '#page/lib/layout/traffic-lights.ts';
import { usePaneResize } from '#page/lib/layout/use-pane-resize.ts';
import { useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { slots } from '../slots.tsx';
import { NavigationLink, type Destination } from './navigation-link.tsx';
import { SignalField } from './signal-field.tsx';
import { WorkspaceNavigation } from './workspace-navigation.tsx';

/**
 * Written out here and not taken from the list of workspaces, because both shapes place it at
 * their foot. It has no prepare, so choosing it just follows the link.
 */
const SETTINGS: Destination = { path: '/settings', label: 'nav.settings', icon: Settings, motion: 'turn', tint: 25 };

/** The navigation's first row stands below a Mac's window buttons where those lie over the page. */
const useTitleRowStyle = () => (useTrafficLights() ? { marginTop: MAC_TRAFFIC_LIGHTS_BAND } : undefined);

/** The navigation at the window's start, slim or wide. */
export function WorkspaceSidebar() {
  const { compact, setOpen, ...place } = useWorkspaceSidebarState();
  return compact ? (
    <SlimRail onOpen={() => setOpen(true)} />
  ) : (
    <WideSidebar {...place} onClose={() => setOpen(false)} />
  );
}

/**
 * One gesture can call onOpen more than once, as a double click on the button also bubbles up to
 * the aside. That does no harm as long as the callback sets the state to open; a toggle in its
 * place could close it again.
 */
function SlimRail({ onOpen }: { onOpen: () => void }) {
  const { t } = useTranslation();
  const titleRow = useTitleRowStyle();
  // Renamed with a capital, since JSX takes a lowercase name for an HTML element.
  const { statusBar: StatusBar } = slots;
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- a larger target for the button below
    <aside
      aria-label={t('app.name')}
      className={cn(
        'flex shrink-0 flex-col border-e border-sidebar-border bg-sidebar text-sidebar-foreground',
        isMac() ? 'w-[64px]' : 'w-[48px]',
      )}
      onDoubleClick={onOpen}
    >
      <div className="title-bar justify-center" style={titleRow}>
        <IconTool
          label={t('clone.toggle_sidebar')}
          size="icon"
          className="group text-foreground"
          aria-expanded={false}
          onClick={onOpen}
        >
          <BrandMark className="size-5 group-hover:hidden group-focus-visible:hidden" />
          <PanelLeftOpen className="turns hidden group-hover:block group-focus-visible:block" />
        </IconTool>
      </div>
      <WorkspaceNavigation compact />
      <div className="grid justify-items-center gap-0.5 py-2">
        {!isMac() && <StatusBar compact />}
        <NavigationLink form="slim" destination={SETTINGS} />
        {isMac() && <StatusBar compact inline />}
      </div>
    </aside>
  );
}

function WideSidebar({
  compactViewport,
  forceExpanded,
  secondaryWorkspace,
  onClose,
}: {
  compactViewport: boolean;
  forceExpanded: boolean;
  secondaryWorkspace: boolean;
  onClose: () => void;
}) {
  const { t } = useTranslation();
  const { libraryOpen } = useWorkspace();
  const titleRow = useTitleRowStyle();
  // The maximum matches the drawing of the signal field: 96 bars of 3 units each, shown 288 pixels
  // wide. A larger one would leave a strip without bars at the end. The smaller reserve of 520
  // needs all three flags at once; a compact viewport with a secondary workspace that isn't forced
  // open still gets 640.
  const {
    host,
    size: width,
    separatorProps,
  } = usePaneResize({
    storageKey: 'ondrelle.nav-width',
    side: 'left',
    minimum: 196,
    initial: 216,
    maximum: 288,
    reserve: compactViewport && secondaryWorkspace && forceExpanded ? 520 : 640,
    enabled: libraryOpen,
  });
  const { statusBar: StatusBar } = slots;
  // The isolate class gives the sidebar a stacking context of its own, so the layer with -z-1 is
  // painted above the sidebar's background and below its content. Without it that layer could slip
  // behind the background. On a Mac the settings link goes into the status bar as its leading
  // part, in the shared form; elsewhere it is a full row below.
  return (
    <aside
      ref={host}
      aria-label={t('app.name')}
      className="relative isolate flex shrink-0 flex-col border-e border-sidebar-border bg-sidebar text-sidebar-foreground"
      style={{ width }}
    >
      <div className="absolute inset-0 -z-1 overflow-hidden">
        <SignalField />
      </div>
      <div className="title-bar ps-4 pe-2" style={titleRow}>
        <PageLink to="/" className="flex min-w-0 flex-1 items-center gap-2 rounded-sm">
          <BrandMark className="size-5 shrink-0" />
          <span className="text-base font-semibold tracking-[-0.01em]">{t('app.name')}</span>
          <bdi className="truncate text-xs text-muted-foreground">{t('app.version', { version: appVersion() })}</bdi>
        </PageLink>
        <IconTool label={t('common.close')} onClick={onClose}>
          <PanelLeftClose className="turns" />
        </IconTool>
      </div>
      <WorkspaceNavigation />
      <div className="grid grid-cols-[minmax(0,1fr)] gap-0.5 border-t border-sidebar-border p-2">
        {isMac() ? (
          <StatusBar compact={false} footerLeading={<NavigationLink form="shared" destination={SETTINGS} />} />
        ) : (
          <>
            <StatusBar compact={false} />
            <NavigationLink form="wide" destination={SETTINGS} />
          </>
        )}
      </div>
      <ResizeHandle label={t('app.name')} {...separatorProps} />
    </aside>
  );
}
