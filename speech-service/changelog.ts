/*
 * Turns the changelog, which is bundled as text, into releases with sections and bullets, once
 * when the module loads. A second way in skips that parsing and cuts the raw Markdown of one
 * version out of the same text. Both recognise a version by the same pattern.
 */
import { parseBlocks } from '#shared/utils/release-notes.ts';
import type { ChangelogRelease } from '#shared/wire/versions.ts';
import text from '../CHANGELOG.md?raw';

export interface Release extends ChangelogRelease {
  sections: { title?: string; bullets: string[] }[];
}

/** "1.4.0", or "1.4.0 (2026-11-18)". */
const VERSION = /^(\d+\.\d+\.\d+\S*)(?: \((.+)\))?$/;

/** What stands before the first version is about the list itself. */
export function readChangelog(markdown: string): Release[] {
  const releases: Release[] = [];
  for (const block of parseBlocks(markdown)) {
    const release = releases.at(-1);
    // Other blocks and headings that name no version give an empty list, so `version` is
    // undefined.
    const [, version, date] = (block.kind === 'heading' && VERSION.exec(block.text)) || [];
    if (version) releases.push({ version, ...(date && { date }), sections: [] });
    else if (!release) continue;
    else if (block.kind === 'heading') release.sections.push({ title: block.text, bullets: [] });
    else if (block.kind === 'para' && release.sections.length === 0)
      release.intro = [release.intro, block.text].filter(Boolean).join('\n\n');
    else {
      // Bullets before any section title get a section without one.
      if (release.sections.length === 0) release.sections.push({ bullets: [] });
      release.sections.at(-1)!.bullets.push(block.text);
    }
  }
  return releases;
}

export const releases: readonly Release[] = readChangelog(text);

/** What the list says of one version, as it is written there. */
export function newsOf(version: string, markdown = text): string | undefined {
  // Headings with three signs do not split, since a space must follow the second.
  for (const part of markdown.split(/^## /m)) {
    const [heading = '', ...news] = part.split('\n');
    if (VERSION.exec(heading.trim())?.[1] === version) return news.join('\n').trim();
  }
  return undefined;
}
