/** The system's own menu labels in English. */
const english = {
  services: 'Services',
  'no-services': 'No services apply',
  'hide-others': 'Hide Others',
  unhide: 'Show All',
  undo: 'Undo',
  redo: 'Redo',
  cut: 'Cut',
  copy: 'Copy',
  paste: 'Paste',
  delete: 'Delete',
  'select-all': 'Select All',
  'actual-size': 'Actual Size',
  'zoom-in': 'Zoom In',
  'zoom-out': 'Zoom Out',
  'toggle-full-screen': 'Toggle Full Screen',
  'developer-tools': 'Toggle Developer Tools',
  minimize: 'Minimize',
  'close-window': 'Close Window',
};

export type SystemText = keyof typeof english;

/** The same labels in other languages, in the order of the English ones. */
const others: Readonly<Record<string, string>> = {
  de: 'Dienste | Keine Dienste verfügbar | Andere ausblenden | Alle einblenden | Widerrufen | Wiederholen | Ausschneiden | Kopieren | Einsetzen | Löschen | Alles auswählen | Originalgröße | Vergrößern | Verkleinern | Vollbildmodus | Entwicklerwerkzeuge | Im Dock ablegen | Fenster schließen',
  es: 'Servicios | No hay servicios disponibles | Ocultar otros | Mostrar todo | Deshacer | Rehacer | Cortar | Copiar | Pegar | Eliminar | Seleccionar todo | Tamaño real | Ampliar | Reducir | Pantalla completa | Herramientas para desarrolladores | Minimizar | Cerrar ventana',
  fr: 'Services | Aucun service disponible | Masquer les autres | Tout afficher | Annuler | Rétablir | Couper | Copier | Coller | Supprimer | Tout sélectionner | Taille réelle | Zoom avant | Zoom arrière | Plein écran | Outils de développement | Placer dans le Dock | Fermer la fenêtre',
  it: 'Servizi | Nessun servizio disponibile | Nascondi altre | Mostra tutte | Annulla | Ripristina | Taglia | Copia | Incolla | Elimina | Seleziona tutto | Dimensioni reali | Ingrandisci | Riduci | Schermo intero | Strumenti di sviluppo | Contrai | Chiudi finestra',
  pt: 'Serviços | Nenhum serviço disponível | Ocultar outras | Mostrar tudo | Desfazer | Refazer | Cortar | Copiar | Colar | Apagar | Selecionar tudo | Tamanho real | Ampliar | Reduzir | Ecrã completo | Ferramentas de programação | Minimizar | Fechar janela',
  ar: 'الخدمات | لا توجد خدمات متاحة | إخفاء التطبيقات الأخرى | إظهار الكل | تراجع | إعادة | قص | نسخ | لصق | حذف | تحديد الكل | الحجم الفعلي | تكبير | تصغير | ملء الشاشة | أدوات المطورين | تصغير النافذة | إغلاق النافذة',
  cs: 'Služby | Žádné dostupné služby | Skrýt ostatní | Zobrazit vše | Zpět | Znovu | Vyjmout | Kopírovat | Vložit | Smazat | Vybrat vše | Skutečná velikost | Zvětšit | Zmenšit | Celá obrazovka | Nástroje pro vývojáře | Minimalizovat | Zavřít okno',
  da: 'Tjenester | Ingen tilgængelige tjenester | Skjul andre | Vis alle | Fortryd | Gentag | Klip | Kopiér | Sæt ind | Slet | Vælg alt | Faktisk størrelse | Zoom ind | Zoom ud | Fuld skærm | Udviklerværktøjer | Minimer | Luk vindue',
  nb: 'Tjenester | Ingen tilgjengelige tjenester | Skjul andre | Vis alle | Angre | Gjør om | Klipp ut | Kopier | Lim inn | Slett | Marker alt | Faktisk størrelse | Zoom inn | Zoom ut | Fullskjerm | Utviklerverktøy | Minimer | Lukk vindu',
  sv: 'Tjänster | Inga tillgängliga tjänster | Göm övriga | Visa alla | Ångra | Gör om | Klipp ut | Kopiera | Klistra in | Radera | Markera allt | Verklig storlek | Zooma in | Zooma ut | Helskärm | Utvecklarverktyg | Minimera | Stäng fönster',
  nl: 'Voorzieningen | Geen voorzieningen beschikbaar | Verberg andere | Toon alles | Ongedaan maken | Opnieuw | Knippen | Kopiëren | Plakken | Verwijderen | Alles selecteren | Ware grootte | Inzoomen | Uitzoomen | Volledig scherm | Ontwikkelaarstools | Minimaliseren | Venster sluiten',
  id: 'Layanan | Tidak ada layanan yang tersedia | Sembunyikan Lainnya | Tampilkan Semua | Urungkan | Ulangi | Potong | Salin | Tempel | Hapus | Pilih Semua | Ukuran Sebenarnya | Perbesar | Perkecil | Layar Penuh | Alat Pengembang | Minimalkan | Tutup Jendela',
  ja: 'サービス | 使用できるサービスはありません | ほかを隠す | すべてを表示 | 取り消す | やり直す | カット | コピー | ペースト | 削除 | すべてを選択 | 実際のサイズ | 拡大 | 縮小 | フルスクリーン | デベロッパツール | しまう | ウインドウを閉じる',
  kk: 'Қызметтер | Қолжетімді қызмет жоқ | Басқаларын жасыру | Барлығын көрсету | Болдырмау | Қайталау | Қиып алу | Көшіру | Қою | Жою | Барлығын таңдау | Нақты өлшемі | Үлкейту | Кішірейту | Толық экран | Әзірлеуші құралдары | Терезені кішірейту | Терезені жабу',
  lt: 'Paslaugos | Tinkamų paslaugų nėra | Slėpti kitas | Rodyti visas | Anuliuoti | Grąžinti | Iškirpti | Kopijuoti | Įklijuoti | Ištrinti | Žymėti viską | Tikrasis dydis | Artinti | Tolinti | Visas ekranas | Programuotojo įrankiai | Sumažinti | Uždaryti langą',
  lv: 'Pakalpojumi | Nav pieejamu pakalpojumu | Slēpt pārējās | Rādīt visas | Atsaukt | Atcelt atsaukšanu | Izgriezt | Kopēt | Ielīmēt | Dzēst | Atlasīt visu | Faktiskais lielums | Tuvināt | Tālināt | Pilnekrāna režīms | Izstrādātāju rīki | Minimizēt | Aizvērt logu',
  pl: 'Usługi | Brak dostępnych usług | Ukryj pozostałe | Pokaż wszystkie | Cofnij | Ponów | Wytnij | Kopiuj | Wklej | Usuń | Zaznacz wszystko | Rzeczywista wielkość | Powiększ | Pomniejsz | Pełny ekran | Narzędzia deweloperskie | Zminimalizuj | Zamknij okno',
  ro: 'Servicii | Niciun serviciu disponibil | Ascunde altele | Afișează tot | Anulează | Refă | Taie | Copiază | Lipește | Șterge | Selectează tot | Dimensiune reală | Mărește | Micșorează | Ecran complet | Instrumente pentru dezvoltatori | Minimizează | Închide fereastra',
  ru: 'Службы | Нет подходящих служб | Скрыть остальные | Показать все | Отменить | Повторить | Вырезать | Скопировать | Вставить | Удалить | Выбрать все | Фактический размер | Увеличить | Уменьшить | Полноэкранный режим | Инструменты разработчика | Свернуть | Закрыть окно',
  th: 'บริการ | ไม่มีบริการที่ใช้ได้ | ซ่อนแอปอื่น | แสดงทั้งหมด | เลิกทำ | ทำซ้ำ | ตัด | คัดลอก | วาง | ลบ | เลือกทั้งหมด | ขนาดจริง | ซูมเข้า | ซูมออก | เต็มหน้าจอ | เครื่องมือสำหรับนักพัฒนา | ย่อหน้าต่าง | ปิดหน้าต่าง',
  tr: 'Servisler | Kullanılabilir servis yok | Diğerlerini Gizle | Tümünü Göster | Geri Al | Yinele | Kes | Kopyala | Yapıştır | Sil | Tümünü Seç | Gerçek Boyut | Büyüt | Küçült | Tam Ekran | Geliştirici Araçları | Simge Durumuna Küçült | Pencereyi Kapat',
  uk: 'Служби | Немає відповідних служб | Сховати інші | Показати всі | Скасувати | Повторити | Вирізати | Скопіювати | Вставити | Видалити | Вибрати все | Фактичний розмір | Збільшити | Зменшити | На весь екран | Інструменти розробника | Згорнути | Закрити вікно',
  vi: 'Dịch vụ | Không có dịch vụ nào | Ẩn ứng dụng khác | Hiện tất cả | Hoàn tác | Làm lại | Cắt | Sao chép | Dán | Xóa | Chọn tất cả | Kích thước thực | Phóng to | Thu nhỏ | Toàn màn hình | Công cụ cho nhà phát triển | Thu vào Dock | Đóng cửa sổ',
};

/** Returns the labels in the first of the user's languages, or in English if that one is missing. */
export function systemTexts(languages: readonly string[]): Readonly<Record<SystemText, string>> {
  const language = (languages[0] ?? '').split('-')[0]!.toLowerCase();
  const words = Object.hasOwn(others, language) ? others[language]!.split(' | ') : undefined;
  if (!words) return english;
  return Object.fromEntries(Object.keys(english).map((name, at) => [name, words[at]!])) as Record<SystemText, string>;
}
