import { dirname, resolve } from 'node:path';

/** The page's rooms in the order of their floors: each may use those before it. */
const FLOORS = [['i18n', 'lib'], ['components'], ['speech'], ['features'], ['app'], ['reserve']];
const PAGE = '/src/renderer/src/';

function placeOf(path) {
  const [room, name] = path.slice(path.indexOf(PAGE) + PAGE.length).split('/');
  // What lies beside the rooms puts them together.
  const floor = name === undefined ? FLOORS.length : FLOORS.findIndex((rooms) => rooms.includes(room));
  return { room, name, floor };
}

function faultOf(file, wanted) {
  const path = wanted.startsWith('#page/') ? PAGE + wanted.slice('#page/'.length) : resolve(dirname(file), wanted);
  const [from, to] = [placeOf(file), placeOf(path)];
  const unknown = [from, to].find(({ floor }) => floor === -1);
  if (unknown) return `"${unknown.room}" is no room of the page: it needs a floor in scripts/page-rooms.mjs.`;
  if (to.floor > from.floor) return `"${from.room}" stands below "${to.room}" and may not use it.`;
  if (from.room === 'features' && to.room === 'features' && to.name !== from.name)
    return 'No feature uses another: what both need belongs below them.';
  return null;
}

const oneWay = {
  create(context) {
    const file = context.filename.replaceAll('\\', '/');
    const check = ({ source }) => {
      const wanted = source?.value;
      const message = /^(#page\/|\.)/.test(wanted) ? faultOf(file, wanted) : null;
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

/** A plugin of the linter: imports inside the page run one way. */
export default { meta: { name: 'page-rooms' }, rules: { 'one-way': oneWay } };
