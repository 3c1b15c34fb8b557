import type { Reporter } from 'vitest/reporters';

/** Ends a run with the plain line that continuous integration counts. */
export default class ClosingLine implements Reporter {
  onTestRunEnd: NonNullable<Reporter['onTestRunEnd']> = (modules) => {
    const count = { passed: 0, failed: 0, skipped: 0, pending: 0 };
    for (const module of modules) for (const test of module.children.allTests()) count[test.result().state]++;
    const failed = count.failed + modules.filter((m) => m.errors().length > 0).length;
    console.log(`${count.passed} passed, ${failed} failed, ${count.skipped} skipped`);
  };
}
