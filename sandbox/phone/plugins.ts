// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each method knows its own options
type NativeMethod = (options: any) => unknown;

/** The native plugins of a phone by name, each with what its methods answer. A method that throws refuses the call. */
export type NativePlugins = Record<string, Record<string, NativeMethod>>;

/** A phone on which everything works. */
export const workingPlugins = (): NativePlugins => ({
  App: {
    getInfo: () => ({ id: 'com.zerlin.wallet', name: 'Norelle', version: '2.316.0', build: '2316000' }),
  },
});
