import { expect, test } from 'vitest';
import { timerMessages } from '#i18n/timer';
import { english, getOwnTimeZone, getTimeZone, getTimeZoneList, OWN_TIME } from './index.ts';

const winter = Date.UTC(2031, 0, 15);
const summer = Date.UTC(2031, 6, 15);

test('each time zone has its own name, and no name is left unused', () => {
  const list = getTimeZoneList(english, winter);
  expect(list.length).toBeGreaterThanOrEqual(100);
  expect(new Set(list.map(({ value }) => value)).size).toBe(list.length);
  expect(list.filter(({ label }) => label!.startsWith('undefined'))).toEqual([]);
  // One more text names the computer's own time.
  const texts = Object.keys(timerMessages.english).filter((id) => id.startsWith('timeZone.'));
  expect(texts).toHaveLength(list.length + 1);
});

test.each([
  ['London, PT', 'London GMT +00:00', 'London GMT +01:00'],
  ['Moscow, RU', 'Moscow GMT +03:00', 'Moscow GMT +03:00'],
  ['Almaty, KZ', 'Almaty GMT +05:00', 'Almaty GMT +05:00'],
  ['Midway Island, UM', 'Midway GMT -11:00', 'Midway GMT -11:00'],
  ['Greenwich Mean Time, GMT', 'Coordinated Universal Time', 'Coordinated Universal Time'],
])('the label of "%s" shows its current offset from GMT', (value, inWinter, inSummer) => {
  const labels = [winter, summer].map((now) => getTimeZone({ value, label: '' }, english, now).label);
  expect(labels).toEqual([inWinter, inSummer]);
});

test.each([
  ['Asia/Tokyo', 'Tokyo, JP'],
  ['Asia/Kolkata', 'Kolkata, IN'],
  ['Europe/Kiev', 'Kyiv, UA'],
  ['Europe/Zurich', 'Belgrade, RS'],
  ['Pacific/Chatham', ''],
])("a computer in %s starts with '%s'", (own, value) => {
  expect(getOwnTimeZone(english, summer, own).value).toBe(value);
});

test('a stored time zone is found by its key, and the computer’s own time is kept', () => {
  expect(getTimeZone({ value: 'Tokyo, JP', label: 'Tokio GMT +09:00', zone: 'Asia/Apia' }, english)).toMatchObject({
    label: 'Tokyo GMT +09:00',
    zone: 'Asia/Tokyo',
  });
  expect(getTimeZone(OWN_TIME, english)).toEqual(OWN_TIME);
});
