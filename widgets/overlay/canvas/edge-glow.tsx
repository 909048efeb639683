import './edge-glow.css';

interface Props {
  /** Counts the taps; nothing glows before the first. */
  pulse: number;
  color?: string;
}

/** Lights up the edge of the screen for a moment, anew with every pulse. */
export function EdgeGlow({ pulse, color = '#7d3f98' }: Props) {
  console.log('EdgeGlow', pulse, color);
  if (pulse <= 0) return null;
  return (
    <div key={pulse} className="edge-glow-frame edge-glow-pulse" style={{ color }}>
      <div className="edge-glow-ring edge-glow-mask" />
      <div className="edge-glow-glow">
        <div className="edge-glow-band edge-glow-mask" />
      </div>
    </div>
  );
}
