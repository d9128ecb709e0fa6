import type { Reporter, TestModule } from 'vitest/node';

/**
 * Prints the totals of a test run, and the tests that passed only at a second try. A file that fails to load, or an
 * error outside any test, counts as a failure.
 */
export default class Totals implements Reporter {
  onTestRunEnd(modules: readonly TestModule[], errors: readonly unknown[]): void {
    const tests = modules.flatMap((module) => [...module.children.allTests()]);
    const brokenModules = modules.filter((module) => module.errors().length).length;
    const count = (state: string): number => tests.filter((test) => test.result().state === state).length;
    for (const test of tests.filter((each) => each.diagnostic()?.flaky)) {
      console.log(`Passed only at the second try: ${test.fullName}\n  ${test.result().errors?.[0]?.message}`);
    }
    const skipped = count('skipped');
    console.log(
      `${count('passed')} passed, ${count('failed') + brokenModules + errors.length} failed${skipped ? `, ${skipped} skipped` : ''}`,
    );
  }
}
