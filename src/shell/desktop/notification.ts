import { Bus } from './dbus.ts';
import type { Variant } from './dbus-values.ts';

const SERVICE = 'org.freedesktop.Notifications';
const CRITICAL: Variant = ['y', 2];
const NEVER = 0;

/** The desktop shows it until somebody has taken note, also after the end of this process. */
export async function notify(title: string, text: string): Promise<void> {
  const bus = await Bus.connect();
  try {
    // Most desktops read marks in it.
    const plain = text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
    await bus.call({
      destination: SERVICE,
      path: '/org/freedesktop/Notifications',
      interface: SERVICE,
      member: 'Notify',
      signature: 'susssasa{sv}i',
      body: [title, 0, 'dialog-error', title, plain, [], [['urgency', CRITICAL]], NEVER],
    });
  } finally {
    bus.close();
  }
}
