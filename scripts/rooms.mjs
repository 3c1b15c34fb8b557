import { readFileSync } from 'node:fs';
import { dirname, relative, resolve, sep } from 'node:path';

/**
 * Each house with what it may use of the others, and with its floors, from the ground up. A room uses only what stands on
 * floors below its own. A room is a folder, or a single file beside them; "a+b" is one room of two folders, and "a/*" has a
 * room in each of its folders.
 */
const HOUSES = [
  { folder: 'src/shared/wire', uses: [] },
  { folder: 'src/shared/utils', uses: ['src/shared/wire'] },
  { folder: 'src/shared/config', uses: [] },
  { folder: 'src/node', uses: ['src/shared/utils', 'src/shared/wire'] },
  { folder: 'src/bridge', uses: ['src/shared/wire'] },
  { folder: 'src/x11', uses: [] },
  { folder: 'src/shell', uses: ['src/x11', 'src/node', 'src/shared/utils'] },
  {
    folder: 'src/main',
    uses: [
      'src/shell/port.ts',
      'src/shell/index.ts',
      'src/x11',
      'src/node',
      'src/bridge/table.ts',
      'src/bridge/inputs.ts',
      'src/shared',
    ],
    floors: [
      ['distribution.ts', 'bridge', 'files', 'network'],
      ['diagnostics', 'desktop-bridge', 'life'],
      ['backend'],
      ['runtime', 'user-files'],
      [
        'account',
        'agents',
        'background',
        'data',
        'dictation',
        'serving',
        'site-browser',
        'terminal',
        'updates',
        'watch-folders',
      ],
    ],
  },
  {
    folder: 'src/renderer/src',
    uses: ['src/bridge/table.ts', 'src/shared'],
    floors: [['i18n+lib'], ['components'], ['speech'], ['features/*'], ['app'], ['reserve']],
  },
  {
    folder: 'speech-service',
    uses: ['src/node', 'src/shared/wire', 'src/shared/utils'],
    floors: [
      ['texts.ts'],
      ['refusal.ts', 'understood.ts', 'version.ts', 'changelog.ts', 'control'],
      ['machine'],
      ['state'],
      ['http', 'media'],
      ['sound'],
      ['speech'],
      ['hearing'],
      ['outside', 'pronunciation', 'native'],
      ['hub', 'translation'],
      ['models'],
      ['engines'],
      ['studio'],
      ['calls', 'clients', 'diagnostics', 'documents', 'dubbing', 'effects', 'gallery', 'narration', 'sync'],
      ['batch', 'bundles', 'sharing', 'telephony'],
      ['routes', 'sockets'],
    ],
    /** Every room is handed the whole, and so may know its type. */
    whole: 'service.ts',
  },
];

const ROOT = resolve(import.meta.dirname, '..');
const NAMES = Object.entries(JSON.parse(readFileSync(resolve(ROOT, 'package.json'), 'utf8')).imports).map(
  ([name, folder]) => [name.replace('*', ''), folder.replace('*', '')],
);

/** A file of the project, by its way from the top. */
const pathOf = (file) => relative(ROOT, file).replaceAll(sep, '/');

/** The same for what a file imports; undefined for a package. */
function importedPath(file, wanted) {
  if (wanted.startsWith('.')) return pathOf(resolve(dirname(file), wanted));
  const [name, folder] = NAMES.find(([start]) => wanted.startsWith(start)) ?? [];
  return name && pathOf(resolve(ROOT, folder, wanted.slice(name.length)));
}

const isIn = (place) => (path) => path === place || path.startsWith(`${place}/`);
const houseOf = (path) => HOUSES.find(({ folder }) => isIn(folder)(path));
const namesIn = ({ folder }, path) => path.slice(folder.length + 1).split('/');

function placeOf({ floors }, [name, next]) {
  const isRoom = (room) => room === `${name}/*` || room.split('+').includes(name);
  const floor = floors.findIndex((rooms) => rooms.some(isRoom));
  if (floor !== -1) return { name, floor, room: floors[floor].find(isRoom).replace('*', next) };
  // What lies beside the rooms puts them together.
  return { name, floor: next === undefined ? floors.length : undefined };
}

function faultInside(from, to) {
  const unknown = [from, to].find(({ floor }) => floor === undefined);
  if (unknown) return `"${unknown.name}" has no floor yet: give it one in scripts/rooms.mjs.`;
  if (to.floor > from.floor)
    return `"${from.name}" stands below "${to.name}" and may not use it: move what it needs down, or what needs it up.`;
  if (to.floor === from.floor && to.room !== from.room)
    return `"${from.room}" and "${to.room}" stand side by side and may not use each other: what both need belongs below.`;
  return undefined;
}

/** What is wrong with one file's use of another one. */
function faultOf(file, imported, isType) {
  const homeless = [file, imported].find((path) => isIn('src')(path) && !houseOf(path));
  if (homeless) return `"${homeless}" stands in no house yet: give it one in scripts/rooms.mjs.`;
  const [house, other] = [file, imported].map(houseOf);
  if (other !== house) {
    if (!other || house.uses.some((place) => isIn(place)(imported))) return undefined;
    return `"${house.folder}" may not use "${imported}". Of the other rooms it sees: ${house.uses.join(', ') || 'none'}.`;
  }
  const [from, to] = [file, imported].map((path) => namesIn(house, path));
  if (!house.floors || (isType && to[0] === house.whole)) return undefined;
  return faultInside(placeOf(house, from), placeOf(house, to));
}

/** Of the whole, the members that a room makes, each with the file that does: `service.voices`. */
function membersOf({ folder, whole }) {
  const text = readFileSync(resolve(ROOT, folder, whole), 'utf8');
  const makers = new Map(
    [...text.matchAll(/^import \{ (.+) \} from '\.\/(.+\/.+)';$/gm)].flatMap(([, names, path]) =>
      names.split(', ').map((name) => [name, `${folder}/${path}`]),
    ),
  );
  const made = [...text.matchAll(/^\s+(?:const )?(\w+)(?::| =) new (\w+)/gm)];
  return new Map(made.flatMap(([, name, maker]) => (makers.has(maker) ? [[name, makers.get(maker)]] : [])));
}

const MEMBERS = new Map(HOUSES.filter(({ whole }) => whole).map((house) => [house, membersOf(house)]));

function faultOfMember(file, name) {
  const made = MEMBERS.get(houseOf(file))?.get(name);
  return made && faultOf(file, made, true);
}

const oneWay = {
  create(context) {
    const check = ({ type, source, importKind, exportKind }) => {
      const imported = typeof source?.value === 'string' && importedPath(context.filename, source.value);
      const isType = type === 'TSImportType' || importKind === 'type' || exportKind === 'type';
      const message = imported && faultOf(pathOf(context.filename), imported, isType);
      if (message) context.report({ node: source, message });
    };
    const checkName = (node) => {
      const message = faultOfMember(pathOf(context.filename), node.name);
      if (message) context.report({ node, message });
    };
    const isWhole = (node) => [node?.name, node?.property?.name].includes('service');
    const checkMember = ({ object, property }) => isWhole(object) && checkName(property);
    const checkPattern = (pattern) => {
      if (pattern?.type !== 'ObjectPattern') return;
      for (const { key } of pattern.properties) if (key) checkName(key);
    };
    const isTypedWhole = ({ typeAnnotation }) => typeAnnotation?.typeAnnotation?.typeName?.name === 'Service';
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportAllDeclaration: check,
      ExportNamedDeclaration: check,
      TSImportType: check,
      MemberExpression: checkMember,
      VariableDeclarator: ({ id, init }) => isWhole(init) && checkPattern(id),
      Property: ({ key, value }) => key.name === 'service' && checkPattern(value),
      ObjectPattern: (pattern) => isTypedWhole(pattern) && checkPattern(pattern),
    };
  },
};

/** A plugin of the linter: no room uses another one that it may not see, and imports inside a house run one way. */
export default { meta: { name: 'rooms' }, rules: { 'one-way': oneWay } };
