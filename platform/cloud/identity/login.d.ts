import type { Handler } from '../services.ts';
/** Signs a browser in for the maker's web pages. */
export declare const askToLogIn: Handler;
export declare const logIn: Handler;
export declare const askToRegister: Handler;
export declare const register: Handler;
