import type { Reporter } from 'vitest/reporters';

/** Prints what the benches have measured, each figure beside its limit. */
export default class FiguresTable implements Reporter {
  onTestRunEnd: NonNullable<Reporter['onTestRunEnd']> = (modules) => {
    const rows = modules.flatMap((module) =>
      [...module.children.allTests()].map((test) => {
        const { figure } = test.meta();
        const limit = figure && Object.entries(figure.limit)[0];
        return {
          figure: test.name,
          measured: figure ? Number(figure.value.toFixed(2)) : 'failed',
          allowed: limit ? `${limit[0] === 'atMost' ? 'at most' : 'at least'} ${limit[1]}` : '',
          '': test.result().state === 'passed' ? 'ok' : 'MISSED',
        };
      }),
    );
    console.table(rows);
  };
}
