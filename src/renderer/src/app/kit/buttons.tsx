/*
 * Renders a static showcase of the button, badge and chip components. Constant lists of variants,
 * sizes and states drive most of it: the grid crosses button variants with states, and the rows
 * below it step through sizes and badge variants. Cases that don't fit a list, such as busy,
 * expanded, invalid, link and joined buttons, are written out by hand. The section holds no state
 * of its own, so nothing pressed here changes what it shows.
 */
import { Check, ChevronDown, Download, Play, Search, Sparkles, X } from 'lucide-react';
import { Badge } from '#page/components/ui/badge.tsx';
import { Chip } from '#page/components/ui/chip.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Kbd, KbdGroup } from '#page/components/ui/kbd.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Row, Section } from './section.tsx';

/**
 * The const assertion keeps the literal names, so each entry can be passed as a variant prop
 * without a cast; a plain string array would widen them to string.
 */
const variants = ['default', 'outline', 'secondary', 'ghost', 'destructive', 'link'] as const;
const sizes = ['xs', 'sm', 'default', 'lg'] as const;
/**
 * Kept apart from the text sizes because these buttons hold only an icon. Each needs an aria-label
 * for its name, for example "Play, icon-xs".
 */
const iconSizes = ['icon-xs', 'icon-sm', 'icon', 'icon-lg'] as const;
const badges = ['default', 'secondary', 'destructive', 'warning', 'outline', 'ghost', 'link'] as const;
/**
 * Keys become the column headings and values the class put on the button. The disabled entry has
 * no class because that state is set through the disabled prop. Object.keys and Object.entries
 * share one order, which keeps headings above their buttons. The grid template has five state
 * columns, so another key here needs another column there.
 */
const states = { rest: '', hover: 'is-hover', pressed: 'is-active', focus: 'is-focus', disabled: '' };
/**
 * The wider record type lets any variant be used as an index. A variant without an entry gives
 * undefined, and the caller falls back to "Button": destructive reads "Delete", ghost reads
 * "Button".
 */
const words = { default: 'Generate', destructive: 'Delete' } as Record<string, string>;

export function ButtonSection() {
  // Cells flow into the grid row by row, so their count matters. The empty span and five headings
  // fill the first row, then six variants each add one label and five buttons, making seven rows
  // of six. Keys join variant and state, as in "ghost hover", to stay distinct from the label's
  // key, "ghost".
  return (
    <Section title="Buttons and badges">
      <div className="grid grid-cols-[5rem_repeat(5,auto)] items-center justify-items-start gap-x-3 gap-y-2">
        <span />
        {Object.keys(states).map((state) => (
          <span key={state} className="text-xs text-muted-foreground">
            {state}
          </span>
        ))}
        {variants.map((variant) => [
          <span key={variant} className="text-xs text-muted-foreground">
            {variant}
          </span>,
          ...Object.entries(states).map(([state, className]) => (
            <Button key={`${variant} ${state}`} variant={variant} className={className} disabled={state === 'disabled'}>
              {words[variant] ?? 'Button'}
            </Button>
          )),
        ])}
      </div>
      <Row>
        {sizes.map((size) => (
          <Button key={size} variant="outline" size={size}>
            <Search />
            {size}
          </Button>
        ))}
        {iconSizes.map((size) => (
          <Button key={size} variant="outline" size={size} aria-label={`Play, ${size}`}>
            <Play className="solid" />
          </Button>
        ))}
      </Row>
      <Row>
        <Button size="lg">
          <Play className="solid" />
          Generate
          <KbdGroup>
            <Kbd>Ctrl</Kbd>
            <Kbd>↵</Kbd>
          </KbdGroup>
        </Button>
        <Button size="lg" variant="secondary" aria-busy disabled>
          <Spinner />
          Generating…
          <span className="font-mono text-xs font-normal text-muted-foreground">4.2s</span>
        </Button>
        <Button variant="outline" aria-expanded>
          Menu open
          <ChevronDown />
        </Button>
        <Button variant="outline" aria-invalid>
          Invalid
        </Button>
        <Button variant="outline" render={<a href="#/kit" />}>
          A link
        </Button>
        <span className="inline-flex">
          <Button variant="outline" size="sm" className="rounded-e-none">
            <Download />
            Save
          </Button>
          <Button variant="outline" size="icon-sm" className="rounded-s-none border-s-0" aria-label="File format">
            <ChevronDown />
          </Button>
        </span>
      </Row>
      <div className="flex items-center border-b pb-2">
        <Button variant="ghost" size="sm" className="flush-start text-muted-foreground hover:text-foreground">
          <Sparkles />
          Tools stand on the edge
        </Button>
        <Button variant="ghost" size="icon-sm" className="ms-auto flush-end text-muted-foreground" aria-label="Close">
          <X />
        </Button>
      </div>
      <Row>
        {badges.map((variant) => (
          <Badge key={variant} variant={variant}>
            {variant}
          </Badge>
        ))}
        <Badge variant="outline" render={<a href="#/kit" />}>
          <Sparkles />A link
        </Badge>
        <Badge variant="success">
          <Check />
          Done
        </Badge>
        <Chip removeLabel="Remove Spanish" onRemove={() => undefined}>
          Spanish
        </Chip>
      </Row>
    </Section>
  );
}
