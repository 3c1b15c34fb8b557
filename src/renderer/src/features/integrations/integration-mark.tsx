/*
 * Chooses the picture for an integration by its slug and draws it in a bordered square. The
 * outlines are taken from the icon files once, when the module loads, and are reused for every
 * mark.
 */
import claude from 'simple-icons/icons/claude.svg?raw';
import cursor from 'simple-icons/icons/cursor.svg?raw';
import docker from 'simple-icons/icons/docker.svg?raw';
import github from 'simple-icons/icons/github.svg?raw';
import mcp from 'simple-icons/icons/modelcontextprotocol.svg?raw';
import n8n from 'simple-icons/icons/n8n.svg?raw';
import type { IntegrationEntry } from '#shared/config/integrations/catalogue.ts';
import { BrandMark } from '#page/components/brand-mark.tsx';
import { cn } from '#page/lib/cn.ts';
import { outlineOf } from '#page/lib/svg-outline.ts';

/**
 * The keys have to match the catalogue's slugs exactly. A slug that is missing or misspelt here
 * causes no error and ends up with the letter.
 */
const marks = new Map([
  ['claude-code', outlineOf(claude)],
  ['cursor', outlineOf(cursor)],
  ['docker', outlineOf(docker)],
  ['github-container-registry', outlineOf(github)],
  ['model-context-protocol', outlineOf(mcp)],
  ['n8n', outlineOf(n8n)],
]);

/** The mark of a service, or its first letter where there is none that may be used. Its name stands beside it. */
export function IntegrationMark({ entry: { slug, name }, className }: { entry: IntegrationEntry; className?: string }) {
  // The studio's own slug is tested first, then the map, and last comes the first character of the
  // name: "Relay" gives "R". An svg takes half the square, so 20px of the usual 40px, and 32px in
  // the head of the page, where className asks for size-16. className goes last so that the
  // caller's size can take the place of the default.
  return (
    <span
      aria-hidden
      className={cn(
        'grid size-10 shrink-0 place-items-center rounded-md border bg-background text-base font-semibold text-muted-foreground [&>svg]:size-1/2 [&>svg]:text-foreground',
        className,
      )}
    >
      {slug === 'ondrelle-api' ? (
        <BrandMark />
      ) : marks.has(slug) ? (
        <svg viewBox="0 0 24 24" fill="currentColor">
          <path d={marks.get(slug)} />
        </svg>
      ) : (
        name.charAt(0)
      )}
    </span>
  );
}
