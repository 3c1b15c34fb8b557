/*
 * Checks the functions that make, edit, compile, parse and clean up after workflow documents.
 * `step`, `draw`, `chain` and `change` build small documents from short notations, and `problemOf`
 * turns the outcome of compiling one into a code that can stand in a table. Several expectations
 * use `toBe` on arrays or documents: an edit that changes nothing has to hand back the very object
 * it was given, not an equal copy.
 */
import { expect, test } from 'vitest';
import { compileWorkflow, WorkflowValidationError } from '#page/features/workflows/document/compile.ts';
import { addWorkflowStep, addWorkflowStepAfter, connectWorkflowSteps } from '#page/features/workflows/document/edit.ts';
import { makeProcessingWorkflow, makeSpeechWorkflow, makeWorkflow } from '#page/features/workflows/document/make.ts';
import { duplicateWorkflowName, followLanguage } from '#page/features/workflows/document/names.ts';
import { parseWorkflowLibrary } from '#page/features/workflows/document/parse-library.ts';
import { removedWorkflowData } from '#page/features/workflows/document/released-data.ts';
import type {
  StepKind,
  WorkflowConnection,
  WorkflowDocument,
  WorkflowLibrary,
  WorkflowStep,
} from '#page/features/workflows/document/workflow.ts';

const MEDIA = { id: 'clip', name: 'Tour. Part 1.mp3', type: 'audio/mpeg', size: 5 };

/** With every setting that its kind needs. */
const step = (id: string, kind: StepKind, more: Partial<WorkflowStep> = {}): WorkflowStep => ({
  id,
  kind,
  position: { x: 0, y: 0 },
  title: '',
  text: 'Hello',
  phone: '',
  voiceId: 'mara',
  language: 'Spanish',
  sourceLanguage: 'English',
  media: [MEDIA],
  ...more,
});

/** "a>b" for each connection, "a>b>yes" for one from a condition. */
const draw = (steps: WorkflowStep[], ways: string): WorkflowDocument => ({
  id: 'drawn',
  name: 'Drawn',
  updatedAt: 0,
  steps,
  connections: ways.split(' ').map((way): WorkflowConnection => {
    // `c>a>yes` gives source c, target a and handle yes; `s>a` leaves the handle undefined, and
    // the spread then adds no `sourceHandle` key at all. An empty `ways` would still make one
    // connection, with empty ends, since splitting it yields one empty string.
    const [source = '', target = '', sourceHandle] = way.split('>');
    return { id: way, source, target, ...(sourceHandle && { sourceHandle }) };
  }),
});

/**
 * Ids are the positions in the list, so `chain('start', 'speak', 'end')` has steps 0, 1 and 2
 * joined by `0>1 1>2`. The tests rely on this when they change step '0' or '1'. It needs at least
 * two kinds, or `draw` gets an empty string.
 */
const chain = (...kinds: StepKind[]) =>
  draw(
    kinds.map((kind, index) => step(String(index), kind)),
    kinds
      .slice(1)
      .map((_, index) => `${index}>${index + 1}`)
      .join(' '),
  );

/**
 * An error of another type is returned as it is, so that an unexpected exception shows up in the
 * comparison and isn't mistaken for a problem code.
 */
const problemOf = (document: WorkflowDocument) => {
  try {
    compileWorkflow(document);
    return 'none';
  } catch (error) {
    return error instanceof WorkflowValidationError ? error.code : error;
  }
};

const change = (document: WorkflowDocument, id: string, more: Partial<WorkflowStep>): WorkflowDocument => ({
  ...document,
  steps: document.steps.map((one) => (one.id === id ? { ...one, ...more } : one)),
});

test('only a workflow whose every step can use what it is given becomes a plan', () => {
  const [s, c, a, b, e, f] = [
    step('s', 'start'),
    step('c', 'condition'),
    step('a', 'speak'),
    step('b', 'speak'),
    step('e', 'end'),
    step('f', 'end'),
  ];
  const speech = chain('start', 'speak', 'end');
  // Name, document and expected code. The `graph` cases fail by their wiring, the `unsupported`
  // ones by what a step is handed or by what lies between the ends. In 'branches that meet with
  // another' the end would get speech from one branch and plain text from the other.
  const cases: [string, WorkflowDocument, string][] = [
    ['a script spoken', speech, 'none'],
    ['recordings translated', chain('audio', 'transcribe', 'translate', 'speak', 'normalize', 'end'), 'none'],
    ['a recording in another voice', chain('audio', 'convert', 'normalize', 'end'), 'none'],
    ['nothing between start and end', chain('start', 'end'), 'unsupported'],
    ['text made even', chain('start', 'normalize', 'end'), 'unsupported'],
    ['a recording made even', chain('audio', 'normalize', 'end'), 'unsupported'],
    ['a recording asked for words', chain('audio', 'condition', 'end'), 'unsupported'],
    ['a call', chain('start', 'call', 'end'), 'unsupported'],
    ['two entries', draw([s, step('z', 'audio'), a, e], 's>a z>a a>e'), 'graph'],
    ['a step beside the way', draw([s, a, b, e], 's>a a>e b>e'), 'graph'],
    ['two ways out of a plain step', draw([s, a, e, f], 's>a a>e a>f'), 'graph'],
    ['a loop behind a condition', draw([s, c, step('t', 'translate'), e], 's>c c>t>yes c>e>no t>c'), 'graph'],
    ['two equal branches', draw([s, c, a, b, e], 's>c c>a>yes c>b>yes a>e b>e'), 'graph'],
    ['branches that meet with the same', draw([s, c, a, b, e], 's>c c>a>yes c>b>no a>e b>e'), 'none'],
    ['branches that meet with another', draw([s, c, a, e], 's>c c>a>yes c>e>no a>e'), 'unsupported'],
    ['branches with ends of their own', draw([s, c, a, e, f], 's>c c>a>yes c>f>no a>e'), 'none'],
    ['no phrase', change(draw([s, c, a, b, e], 's>c c>a>yes c>b>no a>e b>e'), 'c', { text: ' ' }), 'condition'],
    ['no voice', change(speech, '1', { voiceId: ' ' }), 'voice'],
    ['no target language', change(chain('start', 'translate', 'end'), '1', { language: 'Auto' }), 'language'],
    ['an empty last script', change(speech, '0', { text: 'Hello\n---\n' }), 'scripts'],
    ['51 scripts', change(speech, '0', { scripts: Array(51).fill({ name: 'a', text: 'b' }) }), 'scripts'],
    ['no clips', change(chain('audio', 'transcribe', 'end'), '0', { media: [] }), 'media'],
  ];
  expect(cases.map(([name, document]) => [name, problemOf(document)])).toEqual(
    cases.map(([name, , problem]) => [name, problem]),
  );
});

test('the inputs are the scripts between the lines, or the clips; only what changes a result changes the signature', () => {
  // A line holding just three dashes, spaces around them allowed, separates two scripts; the
  // dashes inside `World --- wide` stay text.
  const document = change(chain('start', 'speak', 'end'), '0', { text: 'Hello\n --- \nWorld --- wide' });
  const { scripts, signature } = compileWorkflow(document, 'engine');
  expect(scripts).toEqual([
    { name: '1', text: 'Hello' },
    { name: '2', text: 'World --- wide' },
  ]);
  // Just the last extension is cut off: `Tour. Part 1.mp3` keeps its earlier dot.
  expect(compileWorkflow(chain('audio', 'transcribe', 'end')).scripts).toEqual([
    { name: 'Tour. Part 1', text: '', sourceId: 'clip' },
  ]);
  const signatureOf = (more: Partial<WorkflowStep>) => compileWorkflow(change(document, '1', more), 'engine').signature;
  // `targetDb` has no bearing on a speak step, so it counts as little here as a title or a
  // position.
  expect(signatureOf({ title: 'Mara', position: { x: 9, y: 9 }, targetDb: -9 })).toBe(signature);
  for (const more of [{ speed: 1.05 }, { voiceId: 'tobias' }, { language: 'French' }])
    expect(signatureOf(more)).not.toBe(signature);
  expect(compileWorkflow(document, 'another').signature).not.toBe(signature);
});

test('a step added after another one lies free and is wired to a free output', () => {
  const condition = step('c', 'condition');
  // The yes output is taken and x lies at (275, 0), beside the condition at (0, 0). The new step
  // therefore goes to the same column 155 lower and gets the no output.
  let document = draw([condition, step('x', 'speak', { position: { x: 275, y: 0 } })], 'c>x>yes');
  document = addWorkflowStepAfter(document, 'speak', 'c');
  const added = document.steps.at(-1)!;
  expect(added.position).toEqual({ x: 275, y: 155 });
  expect(document.connections.at(-1)).toMatchObject({ source: 'c', target: added.id, sourceHandle: 'no' });
  // Both outputs of the condition are used up by now, and an audio step takes no input, so neither
  // new step is wired.
  for (const [kind, after] of [
    ['speak', 'c'],
    ['audio', added.id],
  ] as const)
    expect(addWorkflowStepAfter(document, kind, after).connections).toBe(document.connections);
  expect(connectWorkflowSteps(document, 'c', 'x', 'yes')).toBe(document);
  expect(connectWorkflowSteps(document, 'c', 'c')).toBe(document);
});

test('a step added behind one whose output is taken joins the line there, if it fits, and the rest makes room', () => {
  // Reads the kinds off the canvas from left to right, so the expectations test the layout rather
  // than the order of the array.
  const kinds = (document: WorkflowDocument) =>
    document.steps
      .toSorted((a, b) => a.position.x - b.position.x || a.position.y - b.position.y)
      .map(({ kind }) => kind);
  const workflow = makeSpeechWorkflow('Talks', 'One');
  const [start, speak] = workflow.steps;
  let longer = addWorkflowStepAfter(workflow, 'translate', start!.id);
  longer = addWorkflowStepAfter(longer, 'normalize', speak!.id);
  expect(kinds(longer)).toEqual(['start', 'translate', 'speak', 'normalize', 'end']);
  expect(new Set(longer.steps.map(({ position }) => position.y))).toEqual(new Set([80]));
  // Compiling would stop at a missing voice or language, so these are filled in before the order
  // of the plan is compared with the order on the canvas.
  const ready = longer.steps.map((one) => ({
    ...one,
    voiceId: 'mara',
    sourceLanguage: 'English',
    language: 'Spanish',
  }));
  expect(compileWorkflow({ ...longer, steps: ready }).steps.map(({ kind }) => kind)).toEqual(kinds(longer));

  const asked = addWorkflowStepAfter(workflow, 'condition', start!.id);
  expect(asked.connections.at(-1)).toMatchObject({ target: speak!.id, sourceHandle: 'yes' });
  // None of these can stand between start and speak: speak and normalize would hand sound on to a
  // step that wants text, nothing leaves an end, and nothing enters an audio step.
  for (const kind of ['speak', 'normalize', 'end', 'audio'] as const)
    expect(addWorkflowStepAfter(workflow, kind, start!.id).connections).toBe(workflow.connections);
});

test('a step added by itself covers no other', () => {
  const workflow = draw([step('a', 'start'), step('b', 'end', { position: { x: 590, y: 80 } })], 'a>b');
  // The end occupies (590, 80); the new step keeps that column and lies 155 lower, 80 + 155 = 235.
  expect(addWorkflowStep(workflow, 'speak').steps.at(-1)!.position).toEqual({ x: 590, y: 235 });
});

test('of a stored library whatever is sound is kept, within its bounds', () => {
  const stored = {
    version: 1,
    activeId: 'gone',
    documents: [
      'nonsense',
      {
        id: 'one',
        name: 'Untitled workflow copy copy',
        updatedAt: 7,
        steps: [
          step('a', 'speak', { speed: 5, targetDb: 0, text: 'x'.repeat(20_001) }),
          { ...step('b', 'end'), kind: 'loop' },
          { ...step('c', 'translate'), provider: 'google', match: 'regex', speed: 'fast', media: [MEDIA, { id: 'x' }] },
        ],
        connections: [{ id: '1', source: 'a', target: 'b' }, { id: '2', source: 'a', target: 'c' }, null],
      },
    ],
    cleanup: [{ media: ['m'], runs: [] }, { media: 'm' }],
  };
  const { documents, activeId, cleanup } = parseWorkflowLibrary(JSON.stringify(stored), 'Ohne Titel')!;
  expect(activeId).toBe('one');
  expect(cleanup).toEqual([{ media: ['m'], runs: [] }]);
  const [document] = documents;
  // Connection 1 led to step b, which goes because `loop` is no known kind. The two `copy` in the
  // stored name become a number, the original counting as 1: 1 + 2 = 3.
  expect(document).toMatchObject({ name: 'Ohne Titel (3)', connections: [{ id: '2' }] });
  // Numbers out of range move to the nearest bound (5 to 2, 0 to -1), while a value of the wrong
  // type or an unknown choice falls back to a default ('fast' to 1, 'regex' to 'contains').
  expect(document?.steps).toMatchObject([
    { id: 'a', speed: 2, targetDb: -1, text: 'x'.repeat(20_000) },
    { id: 'c', provider: 'argos', match: 'contains', speed: 1, media: [MEDIA] },
  ]);
  for (const raw of [null, '{', 'null', '{"version":2,"documents":[]}'])
    expect(parseWorkflowLibrary(raw, 'Untitled')).toBeNull();
});

test('names tell copies apart, and follow the language until somebody has chosen one', () => {
  const named = (name: string, autoNamed = false) => ({ ...makeWorkflow(name, autoNamed), name });
  const documents = [named('Demo (2)'), named('Demo (3)'), named('Plan'), named('Untitled', true), named('Untitled')];
  // (2) and (3) are taken under the base name Demo, so the copy gets 4; Plan has no number yet and
  // starts at 2.
  expect(duplicateWorkflowName('Demo (2)', documents)).toBe('Demo (4)');
  expect(duplicateWorkflowName('Plan', documents)).toBe('Plan (2)');
  // The last document isn't marked as named automatically, but it bears the previous default name
  // and is renamed along with the marked one.
  const names = followLanguage(documents, 'Ohne Titel', 'Untitled').map(({ name }) => name);
  expect(names).toEqual(['Demo (2)', 'Demo (3)', 'Plan', 'Ohne Titel', 'Ohne Titel']);
  expect(followLanguage(documents, 'Untitled', 'Untitled')).toBe(documents);
});

test('a clip is released with the last workflow that uses it, a run with its workflow', () => {
  const one = { ...makeProcessingWorkflow('One', ['audio', 'transcribe', 'end']), id: 'one' };
  one.steps[0]!.media = [MEDIA, { ...MEDIA, id: 'other' }];
  // A shallow copy: both workflows share one `steps` array and thus the same two clips.
  const two = { ...one, id: 'two' };
  const libraryOf = (...documents: WorkflowDocument[]): WorkflowLibrary => ({ version: 1, activeId: '', documents });
  const both = libraryOf(one, two);
  expect(removedWorkflowData(both, libraryOf(two))).toEqual({ media: [], runs: ['one'] });
  expect(removedWorkflowData(libraryOf(two), libraryOf(makeSpeechWorkflow('', '')))).toEqual({
    media: ['clip', 'other'],
    runs: ['two'],
  });
  const fewer = change(two, two.steps[0]!.id, { media: [MEDIA] });
  expect(removedWorkflowData(libraryOf(two), libraryOf(fewer))).toEqual({ media: ['other'], runs: [] });
});
