import type { Reporter, TestModule } from 'vitest/node';

/** Prints the totals of a test run. A file that fails to load, or an error outside any test, counts as a failure. */
export default class Totals implements Reporter {
  onTestRunEnd(modules: readonly TestModule[], errors: readonly unknown[]): void {
    const states = modules.flatMap((module) => [...module.children.allTests()].map((test) => test.result().state));
    const brokenModules = modules.filter((module) => module.errors().length).length;
    const count = (state: string): number => states.filter((each) => each === state).length;
    const skipped = count('skipped');
    console.log(
      `${count('passed')} passed, ${count('failed') + brokenModules + errors.length} failed${skipped ? `, ${skipped} skipped` : ''}`,
    );
  }
}
