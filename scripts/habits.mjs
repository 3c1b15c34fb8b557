/** In place of a data folder that has gone, this would begin an empty one. */
const makeFolder = {
  create: (context) => ({
    CallExpression(node) {
      const { callee, arguments: given } = node;
      const isMade = /^mkdir(Sync)?$/.test(callee.name ?? callee.property?.name ?? '');
      const isRecursive = given.some(({ properties = [] }) => properties.some(({ key }) => key?.name === 'recursive'));
      if (isMade && isRecursive)
        context.report({ node, message: 'makeFolder of #node/files never begins the data folder anew.' });
    },
  }),
};

/** By the time that it is read, an update may have taken its file away. */
const lateModule = {
  create: (context) => ({
    ImportExpression(node) {
      if (node.parent?.parent?.callee?.name !== 'lateModule')
        context.report({ node, message: 'lateModule reads it before an update takes its file away.' });
    },
  }),
};

/** People would read it as it stands. */
const codeWord = {
  create: (context) => ({
    NewExpression({ callee, arguments: [message] }) {
      if (callee.name === 'Error' && /^[a-z]+(_[a-z]+)+$/.test(message?.value))
        context.report({
          node: message,
          message: 'refusal of known-failure.ts takes only words that the page can say.',
        });
    },
  }),
};

/** Some versions of Node.js forget such a limit. */
const lostLimit = {
  create: (context) => ({
    CallExpression({ callee, arguments: [signals] }) {
      const isAny = callee.object?.name === 'AbortSignal' && callee.property?.name === 'any';
      const limit = isAny && signals?.elements?.find((signal) => signal?.callee?.property?.name === 'timeout');
      if (limit) context.report({ node: limit, message: 'orAfter of #node/time-limit.ts holds in every Node.js.' });
    },
  }),
};

/** A plugin of the linter: what is easily done in another way that works as well, until something goes wrong. */
export default {
  meta: { name: 'habits' },
  rules: { 'make-folder': makeFolder, 'late-module': lateModule, 'code-word': codeWord, 'lost-limit': lostLimit },
};
