/*
 * Puts a tray icon with a menu on the session bus and serves it by answering the panel's requests.
 * Connecting claims a bus name, then registers it with the watcher; after that the panel pulls
 * properties and menu layout through `#answer`. The setters only store the new state and signal
 * that it changed, so the panel has to read it again. Clicks arrive as method calls and end in the
 * listeners or in an item's own `click`. When the bus closes, connecting is tried again until
 * `destroy`.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { Listeners } from '../listeners.ts';
import type { ShellTray, TrayImage, TrayItem } from '../port.ts';
import { Bus, type BusAnswer, type BusRequest } from './dbus.ts';
import type { Variant } from './dbus-values.ts';

const ITEM = { path: '/StatusNotifierItem', interface: 'org.kde.StatusNotifierItem' };
const MENU = { path: '/MenuBar', interface: 'com.canonical.dbusmenu' };
const WATCHER = 'org.kde.StatusNotifierWatcher';
const BUS = { destination: 'org.freedesktop.DBus', path: '/org/freedesktop/DBus', interface: 'org.freedesktop.DBus' };
const NOTHING: BusAnswer = { signature: '', body: [] };
const AGAIN_MS = 1000;

/** An icon beside the clock, for desktops whose panels ask for it over the message bus. */
export class BusTray implements ShellTray {
  readonly #tooltip: string;
  readonly #clicked = new Listeners<[]>();
  readonly #approached = new Listeners<[]>();
  readonly onClick = this.#clicked.add.bind(this.#clicked);
  readonly onApproach = this.#approached.add.bind(this.#approached);
  #image: TrayImage;
  #items: TrayItem[] = [];
  #revision = 1;
  #bus: Bus | undefined;
  #destroyed = false;

  constructor(image: TrayImage, tooltip: string) {
    this.#image = image;
    this.#tooltip = tooltip;
    // A desktop without a message bus has no such panel either.
    this.#connect().catch(() => {});
  }

  setImage(image: TrayImage): void {
    if (image === this.#image) return;
    this.#image = image;
    this.#bus?.signal({ ...ITEM, member: 'NewIcon' });
  }

  setMenu(items: TrayItem[]): void {
    this.#items = items;
    // Without a bus the optional call skips its arguments too, so the revision stays as it was; a
    // panel that registers later reads the stored items anyway.
    this.#bus?.signal({ ...MENU, member: 'LayoutUpdated', signature: 'ui', body: [++this.#revision, 0] });
  }

  destroy(): void {
    // Closing the bus sets off `#comeBack`, which this flag ends before its first try.
    this.#destroyed = true;
    this.#bus?.close();
  }

  async #connect(): Promise<void> {
    const bus = await Bus.connect();
    // `destroy` may have run during the wait, when there was no bus yet for it to close.
    if (this.#destroyed) return bus.close();
    this.#bus = bus;
    // Set before the name is announced, because a panel may ask for properties as soon as it hears
    // of the item.
    bus.answer = (request) => this.#answer(request);
    const name = `${ITEM.interface}-${process.pid}-1`;
    await bus.call({ ...BUS, member: 'RequestName', signature: 'su', body: [name, 0] });
    const register = () =>
      bus
        .call({
          destination: WATCHER,
          path: '/StatusNotifierWatcher',
          interface: WATCHER,
          member: 'RegisterStatusNotifierItem',
          signature: 's',
          body: [name],
        })
        // There is no panel yet, or none that has icons.
        .catch(() => {});
    bus.onSignal.add(({ member, body }) => {
      // The body holds name, old owner and new owner. A new owner that is not empty means a panel
      // has started or restarted and knows nothing of this item.
      if (member === 'NameOwnerChanged' && body[0] === WATCHER && body[2] !== '') void register();
    });
    const rule = `type='signal',sender='${BUS.destination}',member='NameOwnerChanged',arg0='${WATCHER}'`;
    await bus.call({ ...BUS, member: 'AddMatch', signature: 's', body: [rule] });
    // Comes after the subscription, so a watcher that appears between the two steps is not missed.
    await register();
    void bus.closed.then(() => this.#comeBack());
  }

  /** The bus has ended, and may start anew while its desktop goes on. */
  async #comeBack(): Promise<void> {
    while (!this.#destroyed) {
      // Without a reference, this timer does not keep a process alive that is otherwise done.
      await sleep(AGAIN_MS, undefined, { ref: false });
      try {
        // The `await` keeps a rejection inside this `try`; a bare return would carry it past the
        // `catch` and end the retries.
        return await this.#connect();
      } catch {
        // Not yet.
      }
    }
  }

  #answer({ path, member, body }: BusRequest): BusAnswer | undefined {
    if (member === 'Get' || member === 'GetAll') {
      const facts = path === MENU.path ? MENU_FACTS : this.#facts();
      if (member === 'GetAll') return { signature: 'a{sv}', body: [Object.entries(facts)] };
      // `Get` sends the interface first and the property second.
      const fact = facts[body[1] as string];
      return fact && { signature: 'v', body: [fact] };
    }
    return path === MENU.path ? this.#answerMenu(member, body) : this.#answerItem(member);
  }

  #answerItem(member: string): BusAnswer | undefined {
    if (member === 'Activate') this.#clicked.emit();
    else if (!['SecondaryActivate', 'Scroll', 'ContextMenu', 'ProvideXdgActivationToken'].includes(member))
      return undefined;
    return NOTHING;
  }

  #answerMenu(member: string, body: unknown[]): BusAnswer | undefined {
    switch (member) {
      case 'GetLayout': {
        // Ids are positions plus one, as 0 is the root: the third item gets 3, and `#click(3)`
        // reads index 2.
        const entries = this.#items.map((item, at): Variant => ['(ia{sv}av)', [at + 1, factsOf(item), []]]);
        const whole = [0, [['children-display', ['s', 'submenu']]], body[0] === 0 ? entries : []];
        return { signature: 'u(ia{sv}av)', body: [this.#revision, whole] };
      }
      case 'GetGroupProperties': {
        const asked = body[0] as number[];
        const all = this.#items.map((item, at) => [at + 1, factsOf(item)] as const);
        // An empty list of ids asks for all items.
        return { signature: 'a(ia{sv})', body: [all.filter(([id]) => asked.length === 0 || asked.includes(id))] };
      }
      case 'AboutToShow':
        this.#approached.emit();
        // False says that the layout needs no new reading on this account; a listener that calls
        // `setMenu` announces its change by signal.
        return { signature: 'b', body: [false] };
      case 'Event':
        if (body[1] === 'clicked') this.#click(body[0] as number);
        return NOTHING;
      case 'EventGroup':
        for (const [id, event] of body[0] as [number, string][]) if (event === 'clicked') this.#click(id);
        return { signature: 'ai', body: [[]] };
      default:
        return undefined;
    }
  }

  #click(id: number): void {
    // Id 0 or one past the end of a shortened menu finds no item and is ignored.
    const item = this.#items[id - 1];
    if (item && 'click' in item && item.enabled !== false) item.click();
  }

  #facts(): Record<string, Variant> {
    return {
      Category: ['s', 'ApplicationStatus'],
      Id: ['s', this.#tooltip],
      Title: ['s', this.#tooltip],
      Status: ['s', 'Active'],
      IconName: ['s', this.#image],
      IconThemePath: ['s', ''],
      ToolTip: ['(sa(iiay)ss)', ['', [], this.#tooltip, '']],
      ItemIsMenu: ['b', false],
      Menu: ['o', MENU.path],
    };
  }
}

const MENU_FACTS: Record<string, Variant> = {
  Version: ['u', 3],
  TextDirection: ['s', 'ltr'],
  Status: ['s', 'normal'],
  IconThemePath: ['as', []],
};

function factsOf(item: TrayItem): [string, Variant][] {
  if ('separator' in item) return [['type', ['s', 'separator']]];
  return [
    // A single underscore would mark the letter after it as a key.
    ['label', ['s', item.label.replaceAll('_', '__')]],
    ['enabled', ['b', item.enabled !== false]],
  ];
}
