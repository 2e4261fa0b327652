import { createRoot } from 'react-dom/client';

const root = document.getElementById('root');
if (!root) throw new Error('Root element not found.');
createRoot(root).render(<h1>Qelvo</h1>);
