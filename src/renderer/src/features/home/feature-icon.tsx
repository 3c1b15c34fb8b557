/*
 * Holds the line drawings of the workspaces as SVG path data and draws the one for a given
 * address. A workspace without a drawing gets a set of sliders.
 */
import type { WorkspaceAddress } from '#page/lib/pages/addresses.ts';

/**
 * The top row runs from 4 to 12 and from 20 to 28, with an upright stroke at 16 in the gap as its
 * knob. The other two rows have their gaps around 23 and 12.
 */
const SLIDERS = 'M4 8h8m8 0h8M4 16h16m6 0h2M4 24h4m8 0h12M16 5v6M23 13v6M12 21v6';

/** Line drawings on 32 by 32. */
const DRAWINGS: Partial<Record<WorkspaceAddress, string>> = {
  '/clone':
    'M9 6a4 4 0 0 1 8 0v7a4 4 0 0 1-8 0ZM5 12v1a8 8 0 0 0 11 7.4M13 21v6M9 27h8M20 6h8m-3.5-3.5L28 6l-3.5 3.5M20.5 27v-4M24.5 27v-8M28.5 27V15',
  '/design': 'm5 27 2-7L21 6l5 5-14 14ZM17.5 9.5l5 5M7 4v6M4 7h6M26 20v6M23 23h6',
  '/dub':
    'M5 4h15a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2h-9l-5 4v-4H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2ZM26 11h1a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2h-1v4l-5-4h-7a2 2 0 0 1-2-2v-1M8 10h9',
  '/stories': 'M4 5h12v6H4ZM11 13.5h12v6H11ZM17 22h11v6H17ZM4 15v12M4 27h8',
  '/audiobook':
    'M16 8C13 5.5 9 5 4 5v19c5 0 9 .5 12 3 3-2.5 7-3 12-3V5c-5 0-9 .5-12 3ZM16 8v19M8 10.5l4 .8M8 15.5l4 .8M24 10.5l-4 .8M24 15.5l-4 .8',
  '/gallery':
    'M14 5h13a2 2 0 0 1 2 2v18a2 2 0 0 1-2 2H14a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2ZM8 8v16M4 11v10M17.7 13.5a2.8 2.8 0 1 0 5.6 0 2.8 2.8 0 1 0-5.6 0M16 22.5a4.5 4.5 0 0 1 9 0',
  '/transcriptions':
    'M8 6a4 4 0 0 1 8 0v7a4 4 0 0 1-8 0ZM4 12v1a8 8 0 0 0 12 6.9M12 21v6M8 27h8M21 8h8M21 15h8M21 22h8',
  '/workflows': 'M4 4h9v8H4ZM20 4h8v8h-8ZM20 20h8v8h-8ZM4 20h9v8H4ZM13 8h7M24 12v8M13 24h7',
};

/** The drawing of a workspace, in the colour of the text around it. */
export function HomeFeatureIcon({ path }: { path: WorkspaceAddress }) {
  // The paths are stroked and not filled, so new drawings must be made of lines and fit the 32 by
  // 32 box. The tools card on the home page is one that gets the sliders.
  return (
    <svg
      aria-hidden
      viewBox="0 0 32 32"
      className="size-6 shrink-0 fill-none stroke-current stroke-2 [stroke-linecap:round] [stroke-linejoin:round]"
    >
      <path d={DRAWINGS[path] ?? SLIDERS} />
    </svg>
  );
}
