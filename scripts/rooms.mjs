import { dirname, relative, resolve, sep } from 'node:path';

/**
 * Each house with its floors, from the ground up. A room uses only what stands on floors below its own. A room is a folder, or
 * a single file beside them; "a+b" is one room of two folders, and "a/*" has a room in each of its folders.
 */
const HOUSES = [
  {
    folder: 'src/renderer/src',
    alias: '#page/',
    floors: [['i18n+lib'], ['components'], ['speech'], ['features/*'], ['app'], ['reserve']],
  },
  {
    folder: 'speech-service',
    alias: '#speech/',
    floors: [
      ['refusal.ts', 'version.ts', 'changelog.ts', 'control'],
      ['machine'],
      ['state'],
      ['http', 'media'],
      ['speech'],
      ['outside', 'lexicon'],
      ['hub', 'translation'],
      ['models'],
      ['engines'],
      ['studio'],
      ['calls', 'clients', 'diagnostics', 'documents', 'dubbing', 'effects', 'gallery', 'narration', 'sync'],
      ['batch', 'bundles', 'sharing', 'telephony'],
      ['areas', 'talks'],
    ],
    /** Every room is handed the whole, and so may know its type. */
    whole: 'service.ts',
  },
].map((house) => ({ ...house, folder: resolve(import.meta.dirname, '..', house.folder) }));

/** The names on the way to a file from the folder of its house, if it is in there. */
function wayTo({ folder }, path) {
  const names = relative(folder, path).split(sep);
  return names[0] === '..' ? undefined : names;
}

/** The same for what a file imports. */
function wayOf(house, file, wanted) {
  if (wanted.startsWith(house.alias)) return wanted.slice(house.alias.length).split('/');
  return wanted.startsWith('.') ? wayTo(house, resolve(dirname(file), wanted)) : undefined;
}

function placeOf({ floors }, [name, next]) {
  const isRoom = (room) => room === `${name}/*` || room.split('+').includes(name);
  const floor = floors.findIndex((rooms) => rooms.some(isRoom));
  if (floor !== -1) return { name, floor, room: floors[floor].find(isRoom).replace('*', next) };
  // What lies beside the rooms puts them together.
  return { name, floor: next === undefined ? floors.length : undefined };
}

function faultOf(from, to) {
  const unknown = [from, to].find(({ floor }) => floor === undefined);
  if (unknown) return `"${unknown.name}" has no floor yet: give it one in scripts/rooms.mjs.`;
  if (to.floor > from.floor)
    return `"${from.name}" stands below "${to.name}" and may not use it: move what it needs down, or what needs it up.`;
  if (to.floor === from.floor && to.room !== from.room)
    return `"${from.room}" and "${to.room}" stand side by side and may not use each other: what both need belongs below.`;
  return undefined;
}

const oneWay = {
  create(context) {
    const house = HOUSES.find((one) => wayTo(one, context.filename));
    const from = placeOf(house, wayTo(house, context.filename));
    const check = ({ type, source, importKind, exportKind }) => {
      const way = typeof source?.value === 'string' && wayOf(house, context.filename, source.value);
      const isType = type === 'TSImportType' || importKind === 'type' || exportKind === 'type';
      if (!way || (isType && way[0] === house.whole)) return;
      const message = faultOf(from, placeOf(house, way));
      if (message) context.report({ node: source, message });
    };
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportAllDeclaration: check,
      ExportNamedDeclaration: check,
      TSImportType: check,
    };
  },
};

/** A plugin of the linter: imports inside a house run one way. */
export default { meta: { name: 'rooms' }, rules: { 'one-way': oneWay } };
