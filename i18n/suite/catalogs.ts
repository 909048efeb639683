// One line for each language of the suite's pages; a language without one shows English.
export { default as ar } from './ar.json';
export { default as en } from './en.json';
export { default as 'en-GB' } from './en-GB.json';
