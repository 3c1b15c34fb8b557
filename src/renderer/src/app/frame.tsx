/*
 * Draws a static shell: a brand rail on the left, a header with the product name and app version,
 * and a main area holding the backend status line. It takes no props and keeps no state.
 */
import { BrandMark } from '#page/components/brand-mark.tsx';
import { appVersion } from '#page/lib/bridge.ts';
import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { BackendStatusLine } from './backend-status.tsx';

/** The studio's frame: the rail, the title bar and the page. */
export function Frame() {
  // The rail comes first and spans both rows, so automatic grid placement puts the header and then
  // main into the second column.
  return (
    <div className="grid h-dvh grid-cols-[48px_1fr] grid-rows-[52px_1fr]">
      <div className="row-span-2 border-e border-sidebar-border bg-sidebar pt-4">
        <BrandMark className="mx-auto size-5" />
      </div>
      <header className="flex items-center gap-2 border-b border-toolbar-border px-4">
        <h1 className="text-base font-semibold">{PRODUCT_NAME}</h1>
        <span className="text-xs text-muted-foreground">{appVersion()}</span>
      </header>
      <main className="px-6 py-8">
        <div className="mx-auto max-w-176">
          <BackendStatusLine />
        </div>
      </main>
    </div>
  );
}
