/** Styles of the maker's pages. */
export const quilvaneStyle = `
:root {
  --ink: #282036;
  --text: #49494c;
  --quiet: #646464;
  --purple: #7d3f98;
  --dark: #350b59;
  --line: #d7d7d7;
  --plum: #f6f1ff;
  --blue: #1573d4;
  --error: #cb2a2a;
}
* {
  box-sizing: border-box;
}
html {
  color: var(--text);
  background: var(--plum);
  font:
    16px / 1.5 "Noto Sans",
    system-ui,
    "Segoe UI",
    Roboto,
    "Helvetica Neue",
    Arial,
    sans-serif;
}
body {
  display: flex;
  min-height: 100vh;
  flex-direction: column;
  margin: 0;
}
h1,
h2 {
  margin: 0;
  color: var(--ink);
  line-height: 1.25;
}
h1:focus {
  outline: 0;
}
h1 {
  font-size: 1.625rem;
}
h2 {
  font-size: 1.125rem;
}
p {
  margin: 0;
}
a {
  color: var(--purple);
}
:focus-visible {
  outline: 2px solid var(--blue);
  outline-offset: 2px;
}
.portrait {
  flex: none;
  border-radius: 50%;
}
.logo {
  display: inline-flex;
  align-items: center;
  gap: 0.5rem;
  color: var(--dark);
  font-size: 1.25rem;
  font-weight: 700;
  letter-spacing: -0.01em;
  text-decoration: none;
}
.logo svg {
  width: 2rem;
  height: 2rem;
}
.bar {
  display: flex;
  align-items: center;
  gap: 1.5rem;
  padding: 0.75rem 1.5rem;
  border-bottom: 1px solid var(--line);
  background: #fff;
}
.bar nav {
  display: flex;
  flex: 1;
  gap: 1.25rem;
}
.bar nav a {
  color: var(--text);
  text-decoration: none;
}
.bar nav a:hover,
.bar nav a[aria-current] {
  color: var(--purple);
}
.bar nav a[aria-current] {
  font-weight: 700;
}
.bar .portrait {
  width: 2.25rem;
  height: 2.25rem;
}
main {
  flex: 1;
  width: 100%;
  max-width: 60rem;
  margin: 0 auto;
  padding: 2.5rem 1.5rem;
}
.narrow main {
  display: flex;
  max-width: 30rem;
  flex-direction: column;
  justify-content: center;
  padding-block: 1.5rem;
}
footer {
  padding: 1rem 1.5rem 1.5rem;
  color: var(--quiet);
  font-size: 0.8125rem;
  text-align: center;
}
.card {
  display: grid;
  gap: 1.25rem;
  padding: 2rem;
  border-radius: 1rem;
  background: #fff;
  box-shadow:
    0 1px 3px rgb(53 11 89 / 12%),
    0 12px 32px rgb(53 11 89 / 8%);
}
.card + .card {
  margin-top: 1.25rem;
}
.card[hidden] {
  display: none;
}
.intro {
  display: grid;
  gap: 0.25rem;
}
.accounts {
  display: grid;
  gap: 0.75rem;
}
.account {
  display: flex;
  width: 100%;
  align-items: center;
  gap: 1rem;
  padding: 0.75rem 1rem;
  border: 1px solid var(--line);
  border-radius: 0.75rem;
  color: inherit;
  background: #fff;
  font: inherit;
  text-align: start;
  cursor: pointer;
}
.account:hover {
  border-color: var(--purple);
  background: var(--plum);
}
.account .portrait,
.person .portrait {
  width: 3rem;
  height: 3rem;
}
.account b,
.person b {
  display: block;
  color: var(--ink);
}
.account small,
.person small {
  display: block;
  overflow-wrap: anywhere;
  color: var(--quiet);
  font-size: 0.875rem;
}
.person {
  display: flex;
  align-items: center;
  gap: 1rem;
}
.actions {
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 0.75rem;
}
.button {
  display: inline-block;
  padding: 0.625rem 1.5rem;
  border: 1px solid var(--purple);
  border-radius: 2rem;
  color: #fff;
  background: var(--purple);
  font: inherit;
  font-weight: 600;
  text-decoration: none;
  cursor: pointer;
}
.button:hover {
  background: var(--dark);
}
.button.plain {
  color: var(--purple);
  background: #fff;
}
.button.plain:hover {
  background: var(--plum);
}
.button.small {
  padding: 0.25rem 0.875rem;
  font-size: 0.875rem;
}
.fields {
  display: grid;
  gap: 1rem;
}
.pair {
  display: grid;
  grid-template-columns: 1fr 1fr;
  gap: 1rem;
}
label {
  display: grid;
  gap: 0.25rem;
  color: var(--ink);
  font-size: 0.875rem;
  font-weight: 600;
}
input,
select {
  width: 100%;
  padding: 0.5rem 0.75rem;
  border: 1px solid #848484;
  border-radius: 0.5rem;
  color: var(--ink);
  background: #fff;
  font: inherit;
  font-size: 1rem;
  font-weight: 400;
}
.problem {
  padding: 0.625rem 0.875rem;
  border-radius: 0.5rem;
  color: #982020;
  background: #fcf4f4;
}
.tiles {
  display: grid;
  grid-template-columns: repeat(auto-fill, minmax(16rem, 1fr));
  gap: 1.25rem;
  margin-top: 1.5rem;
}
.tile {
  display: grid;
  gap: 0.5rem;
  padding: 1.5rem;
  border-radius: 1rem;
  color: inherit;
  background: #fff;
  box-shadow: 0 1px 3px rgb(53 11 89 / 12%);
  text-decoration: none;
}
.tile:hover h2 {
  color: var(--purple);
}
table {
  width: 100%;
  border-collapse: collapse;
  font-size: 0.9375rem;
}
table + .actions {
  margin-top: 1rem;
}
th,
td {
  padding: 0.5rem 0.75rem 0.5rem 0;
  border-top: 1px solid #ececec;
  text-align: start;
  vertical-align: middle;
}
th {
  border-top: 0;
  color: var(--quiet);
  font-size: 0.8125rem;
  font-weight: 600;
}
td code {
  overflow-wrap: anywhere;
  font-size: 0.875rem;
}
.scroll {
  overflow-x: auto;
}
@media (max-width: 30rem) {
  .pair {
    grid-template-columns: 1fr;
  }
  .card {
    padding: 1.5rem;
  }
}
`;
