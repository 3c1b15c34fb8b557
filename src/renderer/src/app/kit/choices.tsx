/*
 * Shows the controls that pick among values: switches, checkboxes, sliders, toggle groups, radio
 * bars and tabs. Nearly all of them are given only a starting value and then look after
 * themselves. The exception is the list of names in the first set of tabs, where the pressed row
 * comes from React state held by the section. Nothing chosen here is stored or passed outside the
 * section.
 */
import { AudioLines, Fingerprint, History, Monitor, Moon, Sun, Users, WandSparkles } from 'lucide-react';
import { useState } from 'react';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { RadioBar, RadioBarItem } from '#page/components/ui/radio-bar.tsx';
import { Slider } from '#page/components/ui/slider.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#page/components/ui/tabs.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { Toggle } from '#page/components/ui/toggle.tsx';
import { Row, Section } from './section.tsx';

/**
 * The names serve as React keys and as the selection value, so they have to be distinct: two equal
 * names would both show as pressed. The third is long on purpose of the layout, as it makes the
 * truncate class on the row's label take effect.
 */
const people = [
  'Mara Ellison',
  'Tobias Renn',
  'A voice whose name goes on for longer than any row in the library is wide',
];

/**
 * Lays the samples out in blocks, from single on/off controls to whole sets of tabs. Controls with
 * default props stay uncontrolled, so changing such a prop after mounting is not a way to move
 * them; one that must follow outside data needs a value and a change handler instead. Controls
 * without visible text carry an aria-label, and for sliders it goes through thumbProps so that it
 * lands on the thumb's props.
 */
export function ChoiceSection() {
  // Holds the chosen name itself rather than an index. It starts on the first name, so one row is
  // pressed from the beginning. Pressing "Tobias Renn" stores that string, and the next render
  // gives aria-pressed true to the second row and false to the other two. Pressing the chosen row
  // again stores the same value, so a row can't be cleared. The state sits in the section and not
  // in the tab panel, so it doesn't depend on that panel staying mounted.
  const [chosen, setChosen] = useState(people[0]);
  // Starting values differ in shape by control. Sliders take an array with one entry per thumb, so
  // [40] is a single value and [20, 70] a range; toggle groups take an array of pressed values;
  // radio bars and tabs take one string. Each string must equal the value of an item inside the
  // same group, or nothing starts selected. Triggers and panels of a tab set are paired the same
  // way. The "notes" trigger has no panel, which works because it is disabled and can't be opened.
  return (
    <Section title="Choices">
      <Row>
        <Switch defaultChecked aria-label="On" />
        <Switch aria-label="Off" />
        <Switch defaultChecked disabled aria-label="On and disabled" />
        <Switch size="sm" defaultChecked aria-label="Small" />
        <Switch className="is-focus" aria-label="With the focus" />
        <Checkbox defaultChecked aria-label="Ticked" className="ms-4" />
        <Checkbox aria-label="Not ticked" />
        <Checkbox indeterminate aria-label="Some" />
        <Checkbox disabled aria-label="Disabled" />
      </Row>
      <div className="grid grid-cols-2 gap-x-4 gap-y-2">
        <Slider defaultValue={[40]} thumbProps={{ 'aria-label': 'Speed' }} />
        <Slider defaultValue={[20, 70]} thumbProps={{ 'aria-label': 'Range' }} />
        <Slider defaultValue={[0]} thumbProps={{ 'aria-label': 'At the start' }} />
        <Slider defaultValue={[1]} max={3} ticks={[0, 1, 2, 3]} thumbProps={{ 'aria-label': 'Speed and quality' }} />
        <Slider defaultValue={[100]} disabled thumbProps={{ 'aria-label': 'At the end, disabled' }} />
      </div>
      <Row>
        <ToggleGroup defaultValue={['light']} aria-label="Mode">
          <ToggleGroupItem value="light">
            <Sun />
            Light
          </ToggleGroupItem>
          <ToggleGroupItem value="dark">
            <Moon />
            Dark
          </ToggleGroupItem>
          <ToggleGroupItem value="system" disabled>
            <Monitor />
            System
          </ToggleGroupItem>
        </ToggleGroup>
        <ToggleGroup defaultValue={['recent']} variant="outline" spacing={0} aria-label="Order">
          <ToggleGroupItem value="recent">Recent</ToggleGroupItem>
          <ToggleGroupItem value="name">A–Z</ToggleGroupItem>
          <ToggleGroupItem value="length">Length</ToggleGroupItem>
        </ToggleGroup>
        <ToggleGroup defaultValue={['all']} size="sm" spacing={0.5} aria-label="Kind">
          <ToggleGroupItem value="all">All</ToggleGroupItem>
          <ToggleGroupItem value="cloned">
            <Fingerprint />
            Cloned
          </ToggleGroupItem>
          <ToggleGroupItem value="designed">
            <WandSparkles />
            Designed
          </ToggleGroupItem>
        </ToggleGroup>
        <ToggleGroup defaultValue={['active']} variant="segmented" aria-label="Jobs">
          <ToggleGroupItem value="active">Active</ToggleGroupItem>
          <ToggleGroupItem value="done">Completed</ToggleGroupItem>
          <ToggleGroupItem value="failed">Failed</ToggleGroupItem>
        </ToggleGroup>
        <RadioBar defaultValue="balanced" aria-label="Quality">
          <RadioBarItem value="fast">Fast</RadioBarItem>
          <RadioBarItem value="balanced">Balanced</RadioBarItem>
          <RadioBarItem value="best">Best</RadioBarItem>
        </RadioBar>
        <RadioBar defaultValue="voices" variant="plain" aria-label="Shown">
          <RadioBarItem value="voices" aria-label="Voices">
            <Users />
          </RadioBarItem>
          <RadioBarItem value="takes" aria-label="Takes">
            <History />
          </RadioBarItem>
        </RadioBar>
        <Toggle variant="outline" size="sm" defaultPressed>
          Loop
        </Toggle>
      </Row>
      <div className="grid grid-cols-2 items-start gap-4">
        <Tabs defaultValue="saved">
          <TabsList aria-label="Library">
            <TabsTrigger value="saved">
              <Users />
              Saved
            </TabsTrigger>
            <TabsTrigger value="recent">
              <History />
              Recent
            </TabsTrigger>
          </TabsList>
          <TabsContent value="saved">
            <ul>
              {people.map((name) => (
                <li key={name}>
                  <button
                    type="button"
                    className={listRow}
                    aria-pressed={name === chosen}
                    onClick={() => setChosen(name)}
                  >
                    <Fingerprint />
                    <span dir="auto" className="text-page-start flex-1 truncate">
                      {name}
                    </span>
                  </button>
                </li>
              ))}
            </ul>
          </TabsContent>
          <TabsContent value="recent">Takes</TabsContent>
        </Tabs>
        <div className="grid gap-4">
          <Tabs defaultValue="words">
            <TabsList variant="line" aria-label="Views">
              <TabsTrigger value="words">Words</TabsTrigger>
              <TabsTrigger value="sound">Sound</TabsTrigger>
              <TabsTrigger value="notes" disabled>
                Notes
              </TabsTrigger>
            </TabsList>
            <TabsContent value="words">What is said</TabsContent>
            <TabsContent value="sound">How it sounds</TabsContent>
          </Tabs>
          <Tabs defaultValue="one" orientation="vertical">
            <TabsList variant="line" aria-label="Steps">
              <TabsTrigger value="one">
                <AudioLines />
                First
              </TabsTrigger>
              <TabsTrigger value="two">Second</TabsTrigger>
            </TabsList>
            <TabsContent value="one">One</TabsContent>
            <TabsContent value="two">Two</TabsContent>
          </Tabs>
        </div>
      </div>
    </Section>
  );
}
