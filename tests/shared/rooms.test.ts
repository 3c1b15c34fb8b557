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

test('a room above is out of reach through the service as well, however its member is named', () => {
  const name = (key: string) => ({ type: 'ObjectPattern', properties: [{ key: { name: key } }] });
  const reach = (file: string, member: string) => {
    const messages: string[] = [];
    const context = { filename: resolve(file), report: ({ message }: { message: string }) => messages.push(message) };
    const rule = rooms.rules['one-way'].create(context);
    rule.MemberExpression({ object: { name: 'service' }, property: { name: member } });
    rule.VariableDeclarator({ id: name(member), init: { name: 'service' } });
    rule.Property({ key: { name: 'service' }, value: name(member) });
    rule.ObjectPattern({ ...name(member), typeAnnotation: { typeAnnotation: { typeName: { name: 'Service' } } } });
    return messages;
  };
  expect(reach('speech-service/sharing/guest-rights.ts', 'calls')).toEqual([]);
  expect(reach('speech-service/routes/system.ts', 'sharing')).toEqual([]);
  const below = expect.stringContaining('stands below');
  expect(reach('speech-service/calls/call-settings.ts', 'sharing')).toEqual([below, below, below, below]);
  expect(reach('speech-service/models/shelf.ts', 'takes')).toEqual([]);
  expect(reach('speech-service/state/takes.ts', 'voices')).toEqual([below, below, below, below]);
});
