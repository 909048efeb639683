import { type RefObject, useLayoutEffect, useRef } from 'react';

/** The controller's setters with the values to pass to them. */
export type ControllerInputs<Controller> = {
  [Name in keyof Controller]?: Controller[Name] extends (value: infer Value) => void ? Value : never;
};

/**
 * Creates a controller for the lifetime of the component. Inputs are passed to the setters in their order, each one
 * only if it has changed.
 */
export function useController<Controller extends { destroy(): void }>(
  create: () => Controller,
  inputs: ControllerInputs<Controller>,
): RefObject<Controller | null> {
  const controller = useRef<Controller>(null);
  const given = useRef<ControllerInputs<Controller>>({});

  // biome-ignore lint/correctness/useExhaustiveDependencies: a single controller for the component's whole life
  useLayoutEffect(() => {
    const created = create();
    controller.current = created;
    given.current = {};
    return () => created.destroy();
  }, []);

  useLayoutEffect(() => {
    const receiver = controller.current!;
    for (const name of Object.keys(inputs) as (keyof Controller)[]) {
      const value = inputs[name];
      if (name in given.current && Object.is(given.current[name], value)) continue;
      given.current[name] = value;
      (receiver[name] as (value: unknown) => void)(value);
    }
  });
  return controller;
}
