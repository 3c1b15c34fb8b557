/*
 * Collects what a page shows when it is not in its ordinary state: an error, a warning, work in
 * progress, content still loading and an empty list. The component takes no props and holds no
 * state, so each state is on view at the same time. The buttons have no handlers, apart from the
 * one that the collapsible card uses as its trigger.
 */
import { ChevronRight, Fingerprint, Wrench, X } from 'lucide-react';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#page/components/ui/card.tsx';
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#page/components/ui/collapsible.tsx';
import { Empty } from '#page/components/ui/empty.tsx';
import { Progress, ProgressLabel } from '#page/components/ui/progress.tsx';
import { Skeleton } from '#page/components/ui/skeleton.tsx';
import { Section } from './section.tsx';

/**
 * The two callouts differ in more than tone: the error has two actions and a list of remedies as
 * badges, the warning a single action and plain text.
 */
export function StatusSection() {
  // The first bar's value is a percentage worked out by hand: 412 MB of 1,900 MB is about 21.7,
  // rounded to 22. A value of null stands for progress of unknown length, so that bar has a label
  // but no amount. In the card, `render` makes the trigger appear as a `Button`. The `group` class
  // on it is needed by the chevron, whose `group-data-panel-open` rule turns it by 90 degrees
  // while the panel is open.
  return (
    <Section title="States of a page">
      <Callout
        tone="error"
        title="The graphics card ran out of memory."
        actions={
          <>
            <Button variant="outline" size="sm">
              Free memory
            </Button>
            <Button variant="ghost" size="icon-sm" aria-label="Dismiss">
              <X />
            </Button>
          </>
        }
      >
        <p className="flex flex-wrap gap-2">
          <Badge variant="outline">Close other programs that use it</Badge>
          <Badge variant="outline">Choose a smaller engine</Badge>
        </p>
      </Callout>
      <Callout
        tone="warning"
        title="The speech engine is not ready."
        actions={
          <Button variant="outline" size="sm">
            <Wrench />
            Set up
          </Button>
        }
      >
        Ondrelle can set up the best one for this computer.
      </Callout>
      <div className="grid grid-cols-2 gap-4">
        <Progress value={22}>
          <ProgressLabel>Voice model, small</ProgressLabel>
          <span className="font-mono text-xs text-muted-foreground">412 MB of 1.9 GB</span>
        </Progress>
        <Progress value={null}>
          <ProgressLabel>Preparing</ProgressLabel>
        </Progress>
      </div>
      <div className="grid grid-cols-2 items-start gap-4">
        <Card>
          <CardHeader>
            <CardTitle>interview-cut-03.wav</CardTitle>
            <CardDescription>11.8 s, one person speaking</CardDescription>
          </CardHeader>
          <CardContent>
            <Collapsible>
              <CollapsibleTrigger render={<Button variant="ghost" size="sm" className="group flush-start" />}>
                <ChevronRight className="turns transition-transform group-data-panel-open:rotate-90" />
                Details
              </CollapsibleTrigger>
              <CollapsibleContent>
                <p className="pt-2 text-muted-foreground">Recorded at 48 kHz in one channel.</p>
              </CollapsibleContent>
            </Collapsible>
          </CardContent>
        </Card>
        <Card size="sm">
          <CardContent className="grid gap-2">
            <Skeleton className="h-9" />
            <Skeleton className="h-9" />
          </CardContent>
        </Card>
      </div>
      <Empty icon={<Fingerprint />}>
        <p>No saved voices yet</p>
        <Button variant="outline" size="sm">
          Add a voice
        </Button>
      </Empty>
    </Section>
  );
}
