import type { PopperModifiers } from './popper.tsx';

/** A list that opens upwards would cover the label on the field's upper border, so move it further up. */
export const aboveFieldName: PopperModifiers = [
  {
    name: 'aboveFieldName',
    enabled: true,
    phase: 'main',
    requires: ['popperOffsets'],
    fn: ({ state: { placement, modifiersData, elements } }) => {
      const field = elements.reference;
      if (!placement.startsWith('top') || !modifiersData.popperOffsets || !(field instanceof Element)) return;
      const { top } = field.getBoundingClientRect();
      const names = [...field.querySelectorAll('legend')].map((name) => top - name.getBoundingClientRect().top);
      modifiersData.popperOffsets.y -= Math.max(0, ...names);
    },
  },
];
