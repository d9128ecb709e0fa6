import type { InputSignalWithTransform } from '@angular/core';

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- an input is invariant in its type, so `unknown` matches none
type InputValue<Member> = Member extends InputSignalWithTransform<any, infer Value> ? Value : never;

type InputName<C> = { [Name in keyof C]-?: [InputValue<C[Name]>] extends [never] ? never : Name }[keyof C];

/** The signal inputs of a component. Without inputs it is not `{}`, which would accept any key. */
export type InputsOf<C> = [InputName<C>] extends [never] ? never : { [Name in InputName<C>]?: InputValue<C[Name]> };
