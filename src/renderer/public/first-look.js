// The empty page shows before the application's modules run: whoever chose light would see a dark flash.
try {
  const { mode = localStorage.getItem('ondrelle.theme') } = JSON.parse(
    localStorage.getItem('ondrelle.theme.v2') ?? '{}',
  );
  const light = mode === 'system' ? matchMedia('(prefers-color-scheme: light)').matches : mode === 'light';
  document.documentElement.classList.toggle('dark', !light);
} catch {
  // It is dark until the modules know better.
}
