/** The colours to choose from. The label is the last part of the message id. */
export const colourPresets = [
  { label: 'quilvanePurple', value: '#1E1A28' },
  { label: 'coralRed', value: '#EB5F61' },
  { label: 'yellow', value: '#F9E862' },
  { label: 'teal', value: '#00A49A' },
  { label: 'purple', value: '#9955C6' },
  { label: 'lightGrey', value: '#F2F2F2' },
  { label: 'orange', value: '#FE8968' },
  { label: 'green', value: '#66A500' },
  { label: 'blue', value: '#3C85E2' },
  { label: 'white', value: '#FFFFFF' },
  { label: 'grey', value: '#9A9A9A' },
] as const;
