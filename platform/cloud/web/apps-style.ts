/** Styles of the two remote apps. */
export const appsStyle = `
* {
  box-sizing: border-box;
}
html,
body {
  height: 100%;
}
body {
  display: flex;
  flex-direction: column;
  margin: 0;
  color: #282036;
  background: #fff;
  font:
    15px / 1.4 "Noto Sans",
    system-ui,
    "Segoe UI",
    Roboto,
    Arial,
    sans-serif;
}
:focus-visible {
  outline: 2px solid #1573d4;
  outline-offset: 2px;
}
header {
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  justify-content: flex-end;
  gap: 0.75rem;
  padding: 0.625rem 1rem;
  border-bottom: 1px solid #d7d7d7;
  background: #f6f1ff;
}
header b {
  display: inline-flex;
  align-items: center;
  gap: 0.5rem;
  font-size: 1.0625rem;
}
header svg {
  width: 1.75rem;
  height: 1.75rem;
}
header .space {
  flex: 1;
}
header small {
  color: #646464;
}
fieldset {
  display: flex;
  gap: 0.5rem;
  margin: 0;
  padding: 0;
  border: 0;
}
fieldset label {
  display: flex;
}
legend {
  position: absolute;
  overflow: hidden;
  width: 1px;
  height: 1px;
  clip-path: inset(50%);
}
[name="pen"] {
  width: 1.75rem;
  height: 1.75rem;
  margin: 0;
  border: 3px solid #fff;
  border-radius: 50%;
  appearance: none;
  background: var(--pen);
  box-shadow: 0 0 0 1px #c3becc;
  cursor: pointer;
}
[name="pen"]:checked {
  box-shadow: 0 0 0 2px #7d3f98;
}
button {
  padding: 0.375rem 0.875rem;
  border: 1px solid #c3becc;
  border-radius: 2rem;
  color: inherit;
  background: #fff;
  font: inherit;
  cursor: pointer;
}
button:hover,
button[aria-pressed="true"] {
  border-color: #7d3f98;
  color: #7d3f98;
}
input:not([type="radio"]) {
  padding: 0.25rem 0.5rem;
  border: 1px solid #848484;
  border-radius: 0.375rem;
  color: inherit;
  background: #fff;
  font: inherit;
}
canvas {
  flex: 1;
  width: 100%;
  min-height: 0;
  background: radial-gradient(#d7d7d7 1px, transparent 1px) 0 0 / 24px 24px;
  cursor: crosshair;
  touch-action: none;
}
dialog {
  max-width: 28rem;
  padding: 1.5rem;
  border: 0;
  border-radius: 0.75rem;
  color: inherit;
  box-shadow: 0 0.5rem 2rem #28203659;
}
dialog h2 {
  margin: 0;
  font-size: 1.25rem;
}
video:not([hidden]) {
  position: absolute;
  inset-inline-end: 1.5rem;
  bottom: 1.5rem;
  width: min(32vw, 30rem);
  border-radius: 0.75rem;
  background: #000;
  box-shadow: 0 0.5rem 2rem #28203659;
}
.ask main {
  display: grid;
  width: 100%;
  max-width: 40rem;
  gap: 1rem;
  margin: 0 auto;
  padding: 2rem 1.5rem;
}
.ask h1 {
  margin: 0;
  font-size: 1.5rem;
}
.ask .question {
  width: 100%;
  padding: 0.625rem 0.875rem;
  font-size: 1.25rem;
}
.ask li {
  display: grid;
  grid-template-columns: 8rem 1fr 3rem;
  align-items: center;
  gap: 1rem;
  padding: 0.375rem 0;
}
.ask ul {
  margin: 0;
  padding: 0;
  list-style: none;
}
.ask meter {
  width: 100%;
  height: 1.25rem;
}
`;
