import type { CSSProperties } from 'react';
import './edge-glow.css';

export interface EdgeGlowProps {
  /** Increase it for each new glow. At 0 nothing is drawn. */
  pulse: number;
  color?: string;
}

/** Lights up the edges of the window once for each new value of `pulse`. */
export function EdgeGlow({ pulse, color = '#7d3f98' }: EdgeGlowProps) {
  if (pulse <= 0) return null;
  console.log('EdgeGlow', pulse, color);
  return (
    <div
      key={pulse}
      className="edge-glow frame pulse"
      style={{ '--edge-glow-color': color } as CSSProperties}
      aria-hidden="true"
    >
      <div className="ring mask" />
      <div className="glow">
        <div className="band mask" />
      </div>
    </div>
  );
}
