import { memo } from 'react';
import { cn } from '#page/lib/cn.ts';
import { inlineSegments, parseBlocks, type NotesBlock } from '#shared/utils/release-notes.ts';

export function InlineMarkdown({ text }: { text: string }) {
  return inlineSegments(text).map((segment, at) => {
    if (segment.kind === 'text') return segment.text;
    if (segment.kind === 'bold')
      return (
        <strong key={at} className="font-medium text-foreground">
          {segment.text}
        </strong>
      );
    return (
      <code key={at} className="rounded-sm bg-muted px-1 font-mono text-xs">
        {segment.text}
      </code>
    );
  });
}

export const BulletList = ({ bullets }: { bullets: readonly string[] }) => (
  <ul className="grid list-disc gap-1 ps-4 marker:text-icon-muted">
    {bullets.map((bullet, at) => (
      <li key={at} className="ps-1">
        <InlineMarkdown text={bullet} />
      </li>
    ))}
  </ul>
);

/** Bullets in a row become one list. */
function gatherBullets(blocks: readonly NotesBlock[]): (NotesBlock | string[])[] {
  const gathered: (NotesBlock | string[])[] = [];
  for (const block of blocks) {
    const last = gathered.at(-1);
    if (block.kind !== 'bullet') gathered.push(block);
    else if (Array.isArray(last)) last.push(block.text);
    else gathered.push([block.text]);
  }
  return gathered;
}

/** Release notes come from outside: they are shown as text alone, and bring neither links nor pictures. */
export const MarkdownLite = memo(({ text, className }: { text: string; className?: string }) => {
  const parts = gatherBullets(parseBlocks(text));
  if (parts.length === 0) return null;
  return (
    <div lang="en" dir="auto" className={cn('grid grid-cols-[minmax(0,1fr)] gap-2 wrap-anywhere', className)}>
      {parts.map((part, at) => {
        if (Array.isArray(part)) return <BulletList key={at} bullets={part} />;
        const Element = part.kind === 'heading' ? 'h3' : 'p';
        return (
          <Element key={at} className={cn('empty:hidden', part.kind === 'heading' && 'font-medium not-first:mt-2')}>
            <InlineMarkdown text={part.text} />
          </Element>
        );
      })}
    </div>
  );
});
