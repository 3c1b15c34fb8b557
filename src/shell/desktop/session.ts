/** What tells a program where this user's screen is, and how to talk with the desktop around it. */
const NAMES = [
  'DISPLAY',
  'WAYLAND_DISPLAY',
  'XAUTHORITY',
  'XDG_RUNTIME_DIR',
  'XDG_SESSION_TYPE',
  'XDG_CURRENT_DESKTOP',
  'DBUS_SESSION_BUS_ADDRESS',
];

export type DesktopSession = Record<string, string>;

export const currentSession = (): DesktopSession =>
  Object.fromEntries(NAMES.flatMap((name) => (process.env[name] ? [[name, process.env[name]]] : [])));

/** From now on, whatever this process starts shows itself there. One without a screen is no use and changes nothing. */
export function joinSession(session: DesktopSession): void {
  if (!session['DISPLAY'] && !session['WAYLAND_DISPLAY']) return;
  for (const name of NAMES) {
    if (session[name] === undefined) delete process.env[name];
    else process.env[name] = session[name];
  }
}
