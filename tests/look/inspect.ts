/**
 * Reads the rendered page and gives back its texts, those that are drawn badly, and what scrolls
 * sideways. A walk over the text nodes notes what is said, holds each text against the boxes
 * around it and keeps the rectangles of the faultless ones as lines. The search for overlaps and
 * the one for turned sizes work on these lines, so the walk has to come first. Complaints meet in
 * one map, which keeps a single one for each fault and kind.
 */
export interface Seen {
  /** What people read, hear from a screen reader or see as a hint. */
  said: string[];
  /** Texts that aren't drawn as they should be, each with what is wrong. */
  badly: { fault: string; text: string; kind: string }[];
  /** What scrolls sideways, by its place in the document. */
  sideways: { place: string; text: string }[];
}

/** Runs in the page, so everything that it needs stands inside. */
export function inspect(): Seen {
  // Wording that isn't the page's own. With `body [lang]` only elements inside the body count, so
  // the language set on the document itself excludes nothing.
  const CONTENT_OF_OTHERS =
    'code, pre, kbd, textarea, [contenteditable], script, style, noscript, rapi-doc, body [lang]';
  const SPOKEN = [
    'aria-label',
    'aria-description',
    'aria-valuetext',
    'aria-roledescription',
    'title',
    'placeholder',
    'alt',
  ];
  // Finds sizes such as “12.5 MB”, paths of at least two parts such as “~/a/b”, and factors such
  // as “1.5×”. The lookahead keeps the “5 s” in “5 songs” from counting as seconds.
  const SIZE =
    /[\d.,]+\s?(?:[KMGT]?i?B|k?Hz|ms|dB|s|m|h)(?![\w\p{L}])|(?:~|\B)\/[\w.-]+(?:\/[\w.-]+)+|[\d.]+\s?[×x%]/gu;
  // The lookahead leaves out icons that point both ways: “lucide-arrow-left” matches,
  // “lucide-arrow-left-right” doesn't.
  const TURNING = /lucide-(?:move|arrow|panel|chevrons?)-(?:left|right)(?= |$|-open|-close)/;

  const [said, badly, sideways] = [new Set<string>(), new Map<string, Seen['badly'][number]>(), [] as Seen['sideways']];
  // The same ancestors are met again for every text below them, so each style is looked up once.
  const styles = new Map<Element, CSSStyleDeclaration>();
  const styleOf = (element: Element) => {
    const style = styles.get(element) ?? getComputedStyle(element);
    styles.set(element, style);
    return style;
  };
  /** In all rows of a list the same part has the same kind. */
  const kindOf = (element: Element, text: string) => {
    const row = element.closest('li, tr, article, [role=listitem], [role=row], [role=option]');
    return row ? `${row.className} ${element.className}` : text;
  };
  const complain = (fault: string, text: string, element?: Element) => {
    const kind = element ? kindOf(element, text) : text;
    // The first text stands for its kind: forty rows of the same classes that are cut in the same
    // part give one complaint.
    if (!badly.has(fault + kind)) badly.set(fault + kind, { fault, text, kind });
  };
  const wordsOf = (element: Element) => (element.textContent ?? '').replaceAll(/\s+/g, ' ').trim();
  const shown = (element: Element) => element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  const isPainted = ({ backgroundColor, backgroundImage }: CSSStyleDeclaration) =>
    backgroundImage !== 'none' || !/(?:, |\/ )0(?:\.[0-4]\d*)?\)$|^transparent$/.test(backgroundColor);
  const hasEdge = (style: CSSStyleDeclaration) => isPainted(style) || Number.parseFloat(style.borderRightWidth) > 0;

  // One rectangle of a text, so a text that wraps over three lines gives three of these.
  interface Line {
    element: Element;
    text: string;
    rect: DOMRect;
  }
  const lines: Line[] = [];

  /** What is wrong with where a text stands in the boxes around it. */
  function faultOf(element: Element, rect: DOMRect): string | undefined {
    // On the way outwards, `freeX` and `freeY` say that a box scrolls that way, `edged` that the
    // innermost box with a visible edge has been checked, and `leapt` that an absolutely placed
    // box was passed and static boxes don't hold it.
    let [freeX, freeY, edged, leapt] = [false, false, false, false];
    for (let box: Element | null = element; box && box !== document.body; box = box.parentElement) {
      const style = styleOf(box);
      // Such an element has no box. Its empty rectangle would look folded away below and end the
      // search without a fault.
      if (style.display === 'contents') continue;
      // What is taken out of the flow is held only by boxes that hold such things.
      const holds = !leapt || style.position !== 'static';
      if (holds) {
        leapt = false;
        const edge = box.getBoundingClientRect();
        // Folded away.
        if (edge.width <= 1 || edge.height <= 1) return undefined;
        // What lies beyond it can be brought into view.
        if (/auto|scroll/.test(style.overflowX)) freeX = true;
        if (/auto|scroll/.test(style.overflowY)) freeY = true;
        if (box.classList.contains('react-flow')) [freeX, freeY] = [true, true];
        // The small allowances take up rounding and tall letters. With a right edge at 300, a text
        // that ends at 301 passes and one that ends at 302 is beyond. Scrolling was noted just
        // before, so a box that scrolls isn't held against its own text.
        const beyondX = !freeX && (rect.right > edge.right + 1.5 || rect.left < edge.left - 1.5);
        const beyondY = !freeY && (rect.bottom > edge.bottom + 5 || rect.top < edge.top - 5);
        if (beyondX && /hidden|clip/.test(style.overflowX)) return 'cut';
        if (beyondY && /hidden|clip/.test(style.overflowY)) return 'cut';
        // Only the innermost box with an edge is asked this. Boxes farther out are then checked
        // for clipping alone.
        if (!edged && !freeX && style.display !== 'inline' && hasEdge(style)) {
          // What stands all outside was put there.
          const isInside = rect.left < edge.right && rect.right > edge.left && rect.top < edge.bottom;
          if (isInside && (beyondX || beyondY)) return 'runs out of its box';
          edged = true;
        }
      }
      // It is placed against the window, so the boxes farther out are passed over; the check of
      // the window below still applies.
      if (style.position === 'fixed') break;
      if (style.position === 'absolute') leapt = true;
    }
    return !freeX && (rect.left < -1 || rect.right > innerWidth + 1) ? 'runs out of the window' : undefined;
  }

  const isInHint = (element: Element, text: string) => {
    for (let one: Element | null = element; one; one = one.parentElement)
      if (`${one.getAttribute('title')} ${one.getAttribute('data-hint')}`.replaceAll(/\s+/g, ' ').includes(text))
        return true;
    return false;
  };
  /** Whoever can't read all of it finds it in a hint. Only what somebody is to press says so itself. */
  const hintHolds = (element: Element, text: string) => {
    if (isInHint(element, text)) return true;
    const isRow = element.closest(
      'bdi, li, tr, article, [role=listitem], [role=row], [role=option], [role=combobox], [data-picker]',
    );
    // A label outside a row gets no try at hovering: if it is cut, only a hint that is already
    // there excuses it.
    if (!isRow && element.closest('button, summary, label, [role=tab]')) return false;
    // Lets the page write a hint that it makes only on hovering. It is read straight afterwards,
    // so it has to be written at once.
    element.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
    return isInHint(element, text);
  };

  /** A word that goes on in the next line, where only the room has broken it. */
  const brokenWord = (node: Node): string | undefined => {
    // Only whole words of five letters or more count. Parts of “well-known” don't, since a hyphen
    // is a fair place to break.
    for (const match of node.textContent!.matchAll(
      /(?<![^\s(“"])[\p{Script=Latin}\p{Script=Cyrillic}]{5,}(?![^\s)”".,:;!?…])/gu,
    )) {
      range.setStart(node, match.index);
      range.setEnd(node, match.index + match[0].length);
      const lines = [...range.getClientRects()].filter(({ width }) => width > 1);
      // A piece whose top lies below the first one's bottom, less 4 pixels, stands on a later
      // line: after a first piece from 100 to 120, one that starts at 118 counts.
      if (lines.some(({ top }) => top > lines[0]!.bottom - 4)) return match[0];
    }
    return undefined;
  };

  const isOnlyHeard = (element: Element) => {
    for (let box: Element | null = element; box && box !== document.body; box = box.parentElement)
      if (styleOf(box).clipPath === 'inset(50%)') return true;
    return false;
  };

  // Shared by all measuring, and `brokenWord` moves it. Rectangles have to be read before the next
  // use sets it elsewhere.
  const range = document.createRange();
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const text = node.textContent!.replaceAll(/\s+/g, ' ').trim();
    const element = node.parentElement!;
    if (!text || element.closest(CONTENT_OF_OTHERS) || !shown(element)) continue;
    said.add(text);
    // Its words are noted by now, but nobody sees them, so their place isn't judged.
    if (isOnlyHeard(element)) continue;
    range.selectNodeContents(node);
    const rects = [...range.getClientRects()].filter(({ width, height }) => width > 1 && height > 1);
    const { overflowX, overflowY } = styleOf(element);
    const narrow = overflowX !== 'visible' && element.scrollWidth > element.clientWidth + 1;
    const low = /hidden|clip/.test(overflowY) && element.scrollHeight > element.clientHeight + 4;
    // Here the element itself cuts its text: 180 pixels of content in a width of 120 do, 121 are
    // taken for rounding. Inline elements have a client width of 0 and are left to `faultOf`.
    const hidden = /hidden|clip/.test(overflowX) && element.clientWidth > 1 && (narrow || low);
    const fault = hidden ? 'cut' : rects.map((rect) => faultOf(element, rect)).find(Boolean);
    if (fault && !(fault === 'cut' && hintHolds(element, text))) complain(fault, text, element);
    // A cut text stays out even if a hint excuses it, because its rectangles can cover places
    // where nothing of it is drawn.
    if (!fault) for (const rect of rects) lines.push({ element, text, rect });
    const broken = rects.length > 1 && brokenWord(node);
    if (broken) complain('breaks a word', `${broken} (${text})`, element);
  }

  for (const element of document.body.querySelectorAll(SPOKEN.map((name) => `[${name}]`).join())) {
    // What is typed into a textarea is somebody else's, but its placeholder and label are the
    // page's own.
    if (element.closest(CONTENT_OF_OTHERS.replace('textarea, ', '')) || !shown(element)) continue;
    for (const name of SPOKEN) {
      const text = element.getAttribute(name)?.trim();
      if (text) said.add(text);
    }
  }

  /** Whether both texts are to be seen where they meet. */
  function collide(one: Line, other: Line): boolean {
    const [left, right] = [Math.max(one.rect.left, other.rect.left), Math.min(one.rect.right, other.rect.right)];
    // A quarter is taken off above and below, as tight lines overlap without their letters
    // touching. Texts at 100 to 120 and 115 to 135 leave nothing in common; with the second at 105
    // to 125, 110 to 115 remains and they collide.
    const inset = (line: Line) => line.rect.height * 0.25;
    const top = Math.max(one.rect.top + inset(one), other.rect.top + inset(other));
    const bottom = Math.min(one.rect.bottom - inset(one), other.rect.bottom - inset(other));
    if (right - left < 3 || bottom - top < 2 || one.element === other.element) return false;
    const stack = document.elementsFromPoint((left + right) / 2, (top + bottom) / 2);
    const places = [stack.indexOf(one.element), stack.indexOf(other.element)].toSorted((a, b) => a - b);
    // The stack runs from the top down, and an element that isn't at this point has the place -1.
    // The slice holds the upper element and all between, but not the lower one: if any of these is
    // painted, the lower text is covered and nothing collides.
    return places[0]! >= 0 && !stack.slice(places[0], places[1]).some((element) => isPainted(styleOf(element)));
  }
  // With the highest first, the inner loop can stop at the first line that starts below the
  // current one.
  lines.sort((one, other) => one.rect.top - other.rect.top);
  for (const [at, one] of lines.entries())
    for (const other of lines.slice(at + 1)) {
      if (other.rect.top > one.rect.bottom) break;
      if (collide(one, other)) complain('lies over another text', `${one.text} | ${other.text}`);
    }

  // A path of positions such as “/1/0/3”, which doesn't depend on wording, so the same element can
  // be found again in another language.
  const placeOf = (element: Element): string =>
    element.parentElement
      ? `${placeOf(element.parentElement)}/${[...element.parentElement.children].indexOf(element)}`
      : '';
  for (const element of document.body.querySelectorAll('*')) {
    if (element.scrollWidth <= element.clientWidth + 1 || !/auto|scroll/.test(styleOf(element).overflowX)) continue;
    if (shown(element) && !element.matches(CONTENT_OF_OTHERS))
      sideways.push({ place: placeOf(element), text: wordsOf(element).slice(0, 80) });
  }

  if (document.documentElement.dir === 'rtl') {
    const seen = new Set(lines.map(({ element }) => element));
    for (const element of seen) {
      const nodes = [...element.childNodes].filter((node) => node.nodeType === Node.TEXT_NODE);
      // Split by code units, as the match positions and the offsets of a range count them. Joining
      // the nodes finds a size whose figure and unit stand in separate ones.
      const letters = nodes.flatMap((node) => node.textContent!.split('').map((_, at) => ({ node, at })));
      const text = nodes.map((node) => node.textContent).join('');
      for (const match of text.matchAll(SIZE)) {
        const places = letters.slice(match.index, match.index + match[0].length).map(({ node, at }) => {
          range.setStart(node, at);
          range.setEnd(node, at + 1);
          return range.getBoundingClientRect();
        });
        // A character left of the one before it means the order was reversed, as when “5 MB” is
        // drawn as “MB 5”. A new line also starts farther left, but its top differs by more than
        // the allowance.
        const turned = places.some(
          ({ left, top }, at) => at > 0 && left < places[at - 1]!.left - 0.5 && Math.abs(top - places[at - 1]!.top) < 4,
        );
        if (turned) complain('is turned round', `${match[0]} (${text.trim()})`);
      }
    }
    for (const icon of document.body.querySelectorAll('svg.lucide')) {
      const name = TURNING.exec(icon.getAttribute('class')!)?.[0];
      if (!name || !shown(icon)) continue;
      let mirrored = false;
      // The icon may be mirrored itself or by a box around it, through either the `scale` or the
      // `transform` property, which the browser keeps apart.
      for (let box: Element | null = icon; box && !mirrored; box = box.parentElement) {
        const { scale, transform, rotate } = styleOf(box);
        // An open chevron points down.
        mirrored =
          scale.startsWith('-1') || transform.startsWith('matrix(-1, 0, 0, 1') || !/^(?:none|0deg)$/.test(rotate);
      }
      const named = icon.closest('[aria-label]')?.getAttribute('aria-label') ?? wordsOf(icon.parentElement!);
      if (!mirrored) complain('has an icon that should turn', `${name} (${named.slice(0, 80)})`);
    }
  }
  return { said: [...said], badly: [...badly.values()], sideways };
}
