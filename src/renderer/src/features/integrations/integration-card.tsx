/*
 * Draws one integration as a list item that is a single link to its page, with mark, name,
 * capabilities and address.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { ArrowRight } from 'lucide-react';
import type { IntegrationEntry } from '#shared/config/integrations/catalogue.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { IntegrationMark } from './integration-mark.tsx';
import { shownAddress } from './shown-address.ts';
import { WorksWith } from './works-with.tsx';

/**
 * The capabilities arrive as finished texts and are only joined here, so the caller has to
 * translate them.
 */
export function IntegrationCard({ entry, capabilities }: { entry: IntegrationEntry; capabilities: readonly string[] }) {
  // Since the whole card is a link, the address is plain text: a link inside a link isn't valid
  // HTML. It is pushed to the bottom edge, which lines addresses up across cards of equal height.
  // Capabilities are cut after two lines, and a missing address leaves no gap.
  return (
    <li className="grid grid-cols-[minmax(0,1fr)]">
      <PageLink
        to={`/integrations/${entry.slug}`}
        className="flex cursor-default flex-col gap-3 rounded-lg border bg-card p-4 transition-colors hover:bg-muted"
      >
        <span className="flex gap-3">
          <IntegrationMark entry={entry} />
          <span className="min-w-0 flex-1">
            <h2 className="truncate text-base/5 font-semibold">{entry.name}</h2>
            <WorksWith className="mt-0.5 text-xs text-muted-foreground" />
          </span>
          <ArrowRight aria-hidden className="size-4 shrink-0 text-icon-muted rtl:-scale-x-100" />
        </span>
        <span className="line-clamp-2">{joinFacts(capabilities)}</span>
        {entry.url && (
          <bdi dir="ltr" className="mt-auto truncate text-xs text-muted-foreground">
            {shownAddress(entry.url)}
          </bdi>
        )}
      </PageLink>
    </li>
  );
}
