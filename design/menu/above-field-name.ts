import type { PopperModifiers } from './popper.tsx';

/** Where a field's list opens upwards, it leaves the field's name to be read, which stands on the field's upper edge. */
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
