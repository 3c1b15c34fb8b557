const TAG = /<(\/?)(ruby|rtc|rt|rp)(?=[\s./>])[^<>\n]*>/gi;

/** Leaves out the readings that stand above words, which would be spoken twice. What is no `markup` is ordinary text. */
export function withoutReadings(text: string, markup: RegExp): string {
  let kept = '';
  let from = 0;
  let depth = 0;
  let open: { name: string; nested: number; depth: number } | null = null;
  for (const match of text.matchAll(TAG)) {
    const [tag, slash, written] = match;
    if (tag.replace(markup, '')) continue;
    if (!open) kept += text.slice(from, match.index);
    from = match.index + tag.length;
    const name = written!.toLowerCase();
    const isEmpty = tag.endsWith('/>');
    if (name === 'ruby') {
      if (slash) {
        if (open?.depth === depth) open = null;
        depth = Math.max(0, depth - 1);
      } else if (!isEmpty) depth++;
    } else if (slash) {
      if (open?.name === name && --open.nested === 0) open = null;
    } else if (!isEmpty && depth > 0) {
      if (!open) open = { name, nested: 1, depth };
      else if (open.name === name) open.nested++;
    }
  }
  return open ? kept : kept + text.slice(from);
}
