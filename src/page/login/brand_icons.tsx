const arcs = [
  ['#4285f4', 'M12 12H20A8 8 0 0 1 17.66 17.66'],
  ['#34a853', 'M17.66 17.66A8 8 0 0 1 5.07 16'],
  ['#fbbc05', 'M5.07 16A8 8 0 0 1 5.07 8'],
  ['#ea4335', 'M5.07 8A8 8 0 0 1 17.66 6.34'],
]

export const GoogleIcon = () => (
  <svg width="40" height="40" viewBox="-4 -4 32 32" fill="none" stroke-width="4" aria-hidden="true">
    {arcs.map(([color, path]) => (
      <path key={color} stroke={color} d={path} />
    ))}
  </svg>
)

export const AppleIcon = () => (
  <svg width="30" height="30" viewBox="0 0 24 24" aria-hidden="true">
    <path d="M12 7.5C13 6.9 14.2 6.5 15.6 6.5C17.6 6.5 19.1 7.5 20 8.9C18.2 10 17.4 11.5 17.4 13.1C17.4 15 18.5 16.6 20.3 17.3C19.4 19.9 17.4 22.5 15.5 22.5C14.3 22.5 13.6 21.8 12.1 21.8S9.9 22.5 8.7 22.5C6.2 22.5 3.5 17.5 3.5 13.3C3.5 9.1 6 6.5 8.8 6.5C10.1 6.5 11.1 7 12 7.5ZM12 6.2C11.9 3.9 13.7 2 15.9 1.7C16.1 4 14.2 6.1 12 6.2Z" />
  </svg>
)
