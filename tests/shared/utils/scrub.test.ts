import { afterEach, expect, test, vi } from 'vitest';
import { accountNames, scrubPublic } from '#shared/utils/scrub-public.ts';
import { REDACTED, scrubText } from '#shared/utils/scrub.ts';

afterEach(() => vi.unstubAllEnvs());

const chars = (count: number) => 'aB3'.repeat(count).slice(0, count);

test.each([
  ['model hub token', `hf_${chars(30)}`, REDACTED],
  ['token glued to a word', `keygithub_pat_${chars(20)}`, `key${REDACTED}`],
  ['secret key', `use sk-${chars(20)}.`, `use ${REDACTED}.`],
  ['web token', `eyJ${chars(8)}.${chars(8)}.${chars(6)}`, REDACTED],
  ['web token behind a name', `a.eyJx.id_eyJ${chars(8)}.${chars(8)}.${chars(6)}`, `a.eyJx.id_${REDACTED}`],
  ['bearer header', `Authorization: BEARER ${chars(20)}`, `Authorization: ${REDACTED}`],
  ['short bearer value', `Bearer ${chars(15)}`, `Bearer ${chars(15)}`],
  ['session of the application', `got kss_admin_session_${chars(43)}`, `got ${REDACTED}`],
  ['socket ticket', `/ws/events?ws_ticket=kss_ws_ticket_${chars(43)}`, `/ws/events?ws_ticket=${REDACTED}`],
  ['parameter', '?api_key=abcdef&x=1', `?api_key=${REDACTED}&x=1`],
  ['longer name, short value', 'my-token=abcdef token=abcde', `my-token=${REDACTED} token=abcde`],
  ['share link', 'http://10.0.0.5:3903/?pin=4821', `http://10.0.0.5:3903/?pin=${REDACTED}`],
  ['login in an address', 'via http://jane:p@ss@proxy:3128/a b@c', `via http://${REDACTED}@proxy:3128/a b@c`],
  ['address with a port', 'http://127.0.0.1:3900/a@b', 'http://127.0.0.1:3900/a@b'],
  ['e-mail address', 'from Ada <ada.q+x@mail.quill.example>, a@b', `from Ada <${REDACTED}>, a@b`],
  ['unusual e-mail address', "by 'o'neill@bücher.example'", `by '${REDACTED}'`],
  ['token in an address', 'http://5ecret@hub.example/a', `http://${REDACTED}@hub.example/a`],
  [
    'key of a service',
    'DeepL-Auth-Key 5ecret7, Ocp-Apim-Subscription-Key: 5ecret7',
    `DeepL-Auth-Key ${REDACTED} Ocp-Apim-Subscription-Key: ${REDACTED}`,
  ],
  ['compound name', 'AWS_SECRET_ACCESS_KEY=5ecret7', `AWS_SECRET_ACCESS_KEY=${REDACTED}`],
  ['harmless word', 'spin=123456', 'spin=123456'],
  ['record', '{"token": "a b\\"c-dé", "n": 1}', `{"token": "${REDACTED}", "n": 1}`],
  ['printed record', "{'pin': '482913', 'port': 3903}", `{'pin': '${REDACTED}', 'port': 3903}`],
  ['payment key', `sk_live_${chars(24)}`, REDACTED],
  ['header', 'X-Api-Key: 5ecret5ecret', `X-Api-Key: ${REDACTED}`],
  ['login header', "-H 'Authorization: Basic cXVpbGw6' -v", `-H 'Authorization: ${REDACTED}' -v`],
  ['header of another scheme', '"authorization": "Token 5ecret"', `"authorization": "${REDACTED}"`],
  ['cookies', 'Cookie: session=5ecret; id=7\nnext', `Cookie: ${REDACTED}\nnext`],
  ['said password', 'password: hunter&2222 password = hunter', `password: ${REDACTED} password = ${REDACTED}`],
  ['said keys', 'api_key: 5ecret, private_key = 5ecret', `api_key: ${REDACTED} private_key = ${REDACTED}`],
  ['said PIN', 'PIN: 123456, PIN 4821, GPIOpin: 1234', `PIN: ${REDACTED}, PIN ${REDACTED}, GPIOpin: 1234`],
  [
    'options',
    'run --hf-token 5ecret --password "a b" --fast',
    `run --hf-token ${REDACTED} --password ${REDACTED} --fast`,
  ],
  ['arguments', "['--token', '5ecret', '--port', '1']", `['--token', ${REDACTED}, '--port', '1']`],
  ['argument of a call', "login(password='a bc', port=1)", `login(password='${REDACTED}', port=1)`],
  [
    'record in a record',
    String.raw`"{\"token\": \"5ecret\", \"n\": 1}"`,
    String.raw`"{\"token\": \"${REDACTED}\", \"n\": 1}"`,
  ],
  [
    'state of a secret',
    'Hub token: missing. Get a token: https://hub.example/7',
    'Hub token: missing. Get a token: https://hub.example/7',
  ],
  ['no secret', 'max_tokens: 512, tokenizer="plain"', 'max_tokens: 512, tokenizer="plain"'],
  [
    'signed link',
    'https://a.example/x?sig=a%2Fb5ecret&X-Amz-Credential=7/eu/s3&X-Amz-Signature=5ecret5&part=2',
    `https://a.example/x?sig=${REDACTED}&X-Amz-Credential=${REDACTED}&X-Amz-Signature=${REDACTED}&part=2`,
  ],
  ['short names', 'pass=hunter2 db_pass: hunter2', `pass=${REDACTED} db_pass: ${REDACTED}`],
  ['passphrase', 'passphrase: correct horse staple, port 1', `passphrase: ${REDACTED} port 1`],
  ['told in words', 'Password is hunter2 for apikey 5ecret7', `Password is ${REDACTED} for apikey ${REDACTED}`],
  ['nothing', null, ''],
])('credentials: %s', (_, text, clean) => expect(scrubText(text)).toBe(clean));

test.each([
  'pass 2 of 3, pass: 12/1024, bypass=enabled, pass 12345ms',
  'password is required since 2026-01-01, token is invalid',
  'token 151643 unknown, per token 12.45ms, signature: missing',
  'from 00:00:01.500 to 0.123456789, from 01.02.2026 12:30',
  'frame 0171555014, from 000000123456 to 0123456789ab',
])('an ordinary log stays as it is: %s', (log) => expect(scrubPublic(log, [])).toBe(log));

test.each(
  `eyJ|token|--|cookie:|token: |authorization: "|--token "|a'|a.|+1 |pass|token is |passphrase: |to 01 `.split('|'),
)(
  'long data takes no time: %s',
  (part) => {
    const data = part.repeat(100_000);
    expect(scrubPublic(data, []).length).toBeGreaterThan(0);
  },
  1000,
);

test.each([
  ['/home/jane/x /Users/Jane Doe/y', '~/x ~/y'],
  ['file:///C:/Users/jane/a.wav', '~/a.wav'],
  [String.raw`C:\Users\Jane Doe\AppData`, String.raw`~\AppData`],
  [String.raw`[WinError 5] 'C:\\Users\\jane\\x.dll'`, String.raw`[WinError 5] '~\\x.dll'`],
  ['/Users/Jane Doe', '~ Doe'],
])('home folder of anybody: %s', (text, clean) => expect(scrubText(text)).toBe(clean));

test("the running user's own home goes whole, however it is written", () => {
  vi.stubEnv('HOME', '/srv/Zoë (work)/');
  vi.stubEnv('USERPROFILE', String.raw`D:\People\Zoë W`);
  expect(scrubText('open /srv/Zoë (work)/a, /srv/Zoë (work)er')).toBe('open ~/a, /srv/Zoë (work)er');
  expect(scrubText(String.raw`d:\people\zoë w\a D:/People/Zoë W/b 'D:\\People\\Zoë W\\c'`)).toBe(
    String.raw`~\a ~/b '~\\c'`,
  );
});

test('what becomes public holds no name of an account, wherever it stands', () => {
  vi.stubEnv('HOME', '/srv/zoë');
  vi.stubEnv('USER', 'root');
  const log = "no '/home/ada': ls /Users/Jane Doe/x; /home/user/y";
  const names = accountNames({ log, lines: ['at /home/maria\nuser'] });
  expect(scrubPublic(`${log} on ADA-PC, /media/ada/a, Canada, Jane Doe, zoë, root, user`, names)).toBe(
    `no '~': ls ~/x; ~/y on ${REDACTED}-PC, /media/${REDACTED}/a, Canada, ${REDACTED}, ${REDACTED}, root, user`,
  );
  expect(
    scrubPublic(
      "ADA_USB, interview_ada.wav, Adas-MacBook, Ada's, Maria-PC, %2Fhome%2Fada, +49 (151) 234-5678, 12:00+0100",
      names,
    ),
  ).toBe(
    `${REDACTED}_USB, interview_${REDACTED}.wav, ${REDACTED}-MacBook, ${REDACTED}'s, ${REDACTED}-PC, %2Fhome%2F${REDACTED}, ${REDACTED}, 12:00+0100`,
  );
});

test.each([
  ['call from 0171 5550144.', `call from ${REDACTED}.`],
  ['{"number":"(020) 7946-0123"}', `{"number":"${REDACTED}"}`],
  ['to 0049 171 5550144', `to ${REDACTED}`],
])('phone number as it is dialled at home: %s', (text, clean) => expect(scrubPublic(text, [])).toBe(clean));

test('words that a report needs are nobody’s name', () => {
  vi.stubEnv('HOME', '/home/debian');
  vi.stubEnv('USER', 'Ondrelle');
  const log = 'GET https://hub.example/api/users/ferry/repos, https://hub.example/home/ships?path=/home/ada/x';
  expect(accountNames([log, 'GET /api/users/ferry/repos', String.raw`c:\users\jane\x`, null, 7])).toEqual([
    'ada',
    'jane',
  ]);
});
