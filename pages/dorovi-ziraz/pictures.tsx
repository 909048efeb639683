/** A gauge whose needle points to green, for a class that is paying attention. */
export function GaugePicture() {
  return (
    <svg viewBox="0 0 296 296" width="100%" height="100%" preserveAspectRatio="none" overflow="visible" aria-hidden>
      <circle cx="148" cy="148" r="148" fill="var(--fill-0, #FFFFFF)" fillOpacity="0.3" />
      <circle cx="148" cy="148" r="138" fill="var(--fill-0, #FFFFFF)" fillOpacity="0.3" />
      <circle cx="148" cy="148" r="128" fill="var(--fill-0, #FFFFFF)" />
      {segments.map((color, index) => (
        <path
          key={color}
          d={arc(180 + index * 45, 225 + index * 45)}
          fill="none"
          stroke={`var(--fill-0, ${color})`}
          strokeWidth="40"
        />
      ))}
      {[225, 270, 315].map((degrees) => (
        <path key={degrees} d={ray(degrees, 52, 112)} stroke="var(--stroke-0, #FFFFFF)" strokeWidth="2" />
      ))}
      <path d="M145.5 139.5 222 114 150.5 146.5Z" fill="var(--fill-0, #000000)" />
      <circle cx="148" cy="143" r="5" fill="var(--fill-0, #000000)" />
    </svg>
  );
}

const segments = ['#F76A6F', '#FFB32C', '#7785D0', '#69C97D'];

function point(degrees: number, radius: number): string {
  const angle = (degrees * Math.PI) / 180;
  return `${(148 + radius * Math.cos(angle)).toFixed(1)} ${(143 + radius * Math.sin(angle)).toFixed(1)}`;
}

function arc(from: number, to: number): string {
  return `M${point(from, 82)}A82 82 0 0 1 ${point(to, 82)}`;
}

function ray(degrees: number, from: number, to: number): string {
  return `M${point(degrees, from)}L${point(degrees, to)}`;
}

export function SuccessIcon() {
  return (
    <svg viewBox="0 0 24 24" width="24" height="24" aria-hidden data-testid="dorovi-ziraz-success-icon">
      <path
        fill="#008805"
        fillRule="evenodd"
        d="M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18Zm4.7-11.3-1.4-1.4-4.3 4.3-1.8-1.8-1.4 1.4 3.2 3.2 5.7-5.7Z"
      />
    </svg>
  );
}
