import { resolve } from 'node:path';
import { expect, test } from 'vitest';
// @ts-expect-error Plain JavaScript, since the linter loads it.
import rooms from '../../scripts/rooms.mjs';

/** What the linter says of an import, if anything. */
function complaint(file: string, source: string): string | undefined {
  let said: string | undefined;
  const context = { filename: resolve(file), report: ({ message }: { message: string }) => (said = message) };
  rooms.rules['one-way'].create(context).ImportDeclaration({ source: { value: source } });
  return said;
}

test.each([
  ['src/main/data/reset.ts', '#shell/port.ts', undefined],
  ['src/main/data/reset.ts', '#shell/desktop/keyring.ts', 'may not use'],
  ['src/main/data/reset.ts', '../../shell/desktop/keyring.ts', 'may not use'],
  ['src/x11/display.ts', '../shell/port.ts', 'may not use'],
  ['speech-service/http/route.ts', '../studio/studio.ts', 'stands below'],
  ['speech-service/calls/calls.ts', '#speech/dubbing/dubs.ts', 'side by side'],
  ['speech-service/new/file.ts', '#speech/refusal.ts', 'no floor yet'],
])('%s importing %s', (file, source, fault) => {
  if (fault) expect(complaint(file, source)).toContain(fault);
  else expect(complaint(file, source)).toBeUndefined();
});

test('a room above is out of reach through the service as well', () => {
  const messages: string[] = [];
  const reach = (file: string, room: string) => {
    const context = { filename: resolve(file), report: ({ message }: { message: string }) => messages.push(message) };
    const member = { object: { name: 'service' }, property: { name: room } };
    rooms.rules['one-way'].create(context).MemberExpression(member);
  };
  reach('speech-service/sharing/guest-rights.ts', 'calls');
  reach('speech-service/areas/system.ts', 'sharing');
  expect(messages).toEqual([]);
  reach('speech-service/calls/call-settings.ts', 'sharing');
  expect(messages).toEqual([expect.stringContaining('stands below')]);
});
