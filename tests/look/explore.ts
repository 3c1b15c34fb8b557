import type { Page } from 'playwright-core';
import { markControls, type Control } from './controls.ts';
import { rest } from './turns.ts';

export interface Ways {
  page: Page;
  /** Opens a place as it is at first, whatever was open before. */
  arrive: (place: string) => Promise<void>;
  isAt: (place: string) => Promise<boolean> | boolean;
  look: (place: string) => Promise<void>;
  /** Takes out what differs from one row of a list to the next. */
  without: (text: string) => string;
  /** What has been pressed. Several explorers share it, so that each thing is pressed by one of them. */
  pressed: Set<string>;
  /** How many things are pressed one after the other. */
  deepest: number;
  /** Whoever uses the keyboard presses by it, and switches too. */
  byKeyboard?: boolean;
}

/** Whether it is the first of its kind: one of many rows stands for them all. */
function isNew({ kind }: Control, { without, pressed }: Ways): boolean {
  const key = `${without(kind).replaceAll(/\[.*?\]|[\d.,:]+/g, '#')}`;
  if (pressed.has(key)) return false;
  pressed.add(key);
  return true;
}

async function press({ mark, role }: Control, { page, byKeyboard }: Ways): Promise<boolean> {
  const control = page.locator(`[data-look="${mark}"]`);
  try {
    if (byKeyboard) await control.press(/switch|checkbox|radio/.test(role) ? 'Space' : 'Enter', { timeout: 700 });
    else await control.click({ timeout: 700 });
  } catch {
    // Something lies over it, or it is gone again.
    return false;
  }
  await rest(page, 120);
  return true;
}

/** From the place by a path of controls; gives those that have come with the last one. */
async function follow(place: string, path: readonly Control[], ways: Ways): Promise<Control[]> {
  const { page, arrive, byKeyboard } = ways;
  await arrive(place);
  let controls = await page.evaluate(markControls, byKeyboard);
  for (const { role, name } of path) {
    const again = controls.find((control) => control.role === role && control.name === name);
    if (!again || !(await press(again, ways))) return [];
    controls = await page.evaluate(markControls, byKeyboard);
  }
  return controls;
}

/** Presses whatever can be pressed at a place, each thing once, and has all looked at that comes of it. */
export async function explore(place: string, ways: Ways): Promise<void> {
  const due: Control[][] = [[]];
  for (let path = due.shift(); path; path = due.shift()) {
    const controls = await follow(place, path, ways);
    if (path.length > 0) await ways.look([place, ...path.map(({ name }) => name)].join(' › '));
    // Another page has its own turn.
    if (path.length === ways.deepest || (path.length > 0 && !(await ways.isAt(place)))) continue;
    for (const control of controls) if (isNew(control, ways)) due.push([...path, control]);
  }
}
