/** The maker's mark, small. */
const mark = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="2 2 28 28">
<path d="M16 3a13 13 0 1 0 7.5 23.6L28 30l-1.6-6.7A13 13 0 0 0 16 3Z" fill="#b77ddd"/>
<path d="M10 21c1-7 5-11 12-12-1 7-5 11-10 11.4L10 21Z" fill="#350b59"/>
<path d="m10 22 8-9" stroke="#eed3ff" stroke-width="1.3" stroke-linecap="round"/></svg>`;

export const trayIcon = `data:image/svg+xml,${encodeURIComponent(mark)}`;
