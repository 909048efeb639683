/*
 * Lays out a toolbar and its icon buttons, whose `label` is only the accessible name.
 */
import type { PointerEvent, ReactNode, Ref } from 'react';

interface ButtonProps {
  label: string;
  icon: ReactNode;
  /**
   * Asks for no more than `detail`, which is 0 for a click made by keyboard.
   */
  onClick: (event: { detail: number }) => void;
  onPointerDown?: (event: PointerEvent) => void;
  ref?: Ref<HTMLButtonElement>;
}

/** A rounded bar above the lower edge of the screen. */
export function Toolbar({ children }: { children: ReactNode }) {
  return <div className="toolbar">{children}</div>;
}

export function ToolbarButton({ label, icon, ...button }: ButtonProps) {
  return (
    <button type="button" className="toolbar-button interactive-icon-white" aria-label={label} {...button}>
      {icon}
    </button>
  );
}
