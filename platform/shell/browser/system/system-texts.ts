/** The texts of the system's own menus and dialogs in English. */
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
  'save-as': 'Save as',
  'file-name': 'Name',
  folder: 'Where',
  cancel: 'Cancel',
  save: 'Save',
  replace: 'Replace',
  'file-exists': '“{name}” exists already. Do you want to replace it?',
  'unusable-name': 'A file name can’t contain any of these signs: {signs}',
  'no-folder': 'There is no folder {name}.',
  'is-folder': '“{name}” is a folder.',
  browser: 'Browser',
};

export type SystemText = keyof typeof english;
export type SystemTexts = Readonly<Record<SystemText, string>>;

/** The same texts in other languages, in the order of the English ones. */
const others: Readonly<Record<string, string>> = {
  de: 'Dienste | Keine Dienste verfügbar | Andere ausblenden | Alle einblenden | Widerrufen | Wiederholen | Ausschneiden | Kopieren | Einsetzen | Löschen | Alles auswählen | Originalgröße | Vergrößern | Verkleinern | Vollbildmodus | Entwicklerwerkzeuge | Im Dock ablegen | Fenster schließen | Sichern unter | Name | Ort | Abbrechen | Sichern | Ersetzen | „{name}“ gibt es schon. Soll die Datei ersetzt werden? | Ein Dateiname darf keines dieser Zeichen enthalten: {signs} | Den Ordner {name} gibt es nicht. | „{name}“ ist ein Ordner. | Browser',
  es: 'Servicios | No hay servicios disponibles | Ocultar otros | Mostrar todo | Deshacer | Rehacer | Cortar | Copiar | Pegar | Eliminar | Seleccionar todo | Tamaño real | Ampliar | Reducir | Pantalla completa | Herramientas para desarrolladores | Minimizar | Cerrar ventana | Guardar como | Nombre | Ubicación | Cancelar | Guardar | Reemplazar | «{name}» ya existe. ¿Quiere reemplazarlo? | El nombre de un archivo no puede contener estos signos: {signs} | No existe la carpeta {name}. | «{name}» es una carpeta. | Navegador',
  fr: 'Services | Aucun service disponible | Masquer les autres | Tout afficher | Annuler | Rétablir | Couper | Copier | Coller | Supprimer | Tout sélectionner | Taille réelle | Zoom avant | Zoom arrière | Plein écran | Outils de développement | Placer dans le Dock | Fermer la fenêtre | Enregistrer sous | Nom | Emplacement | Annuler | Enregistrer | Remplacer | « {name} » existe déjà. Voulez-vous le remplacer ? | Un nom de fichier ne peut contenir aucun de ces signes : {signs} | Le dossier {name} n’existe pas. | « {name} » est un dossier. | Navigateur',
  it: 'Servizi | Nessun servizio disponibile | Nascondi altre | Mostra tutte | Annulla | Ripristina | Taglia | Copia | Incolla | Elimina | Seleziona tutto | Dimensioni reali | Ingrandisci | Riduci | Schermo intero | Strumenti di sviluppo | Contrai | Chiudi finestra | Salva con nome | Nome | Posizione | Annulla | Salva | Sostituisci | “{name}” esiste già. Vuoi sostituirlo? | Il nome di un file non può contenere questi segni: {signs} | La cartella {name} non esiste. | “{name}” è una cartella. | Browser',
  pt: 'Serviços | Nenhum serviço disponível | Ocultar outras | Mostrar tudo | Desfazer | Refazer | Cortar | Copiar | Colar | Apagar | Selecionar tudo | Tamanho real | Ampliar | Reduzir | Ecrã completo | Ferramentas de programação | Minimizar | Fechar janela | Guardar como | Nome | Local | Cancelar | Guardar | Substituir | “{name}” já existe. Pretende substituí-lo? | O nome de um ficheiro não pode conter estes sinais: {signs} | A pasta {name} não existe. | “{name}” é uma pasta. | Navegador',
  ar: 'الخدمات | لا توجد خدمات متاحة | إخفاء التطبيقات الأخرى | إظهار الكل | تراجع | إعادة | قص | نسخ | لصق | حذف | تحديد الكل | الحجم الفعلي | تكبير | تصغير | ملء الشاشة | أدوات المطورين | تصغير النافذة | إغلاق النافذة | حفظ باسم | الاسم | المكان | إلغاء | حفظ | استبدال | “{name}” موجود بالفعل. هل تريد استبداله؟ | لا يمكن أن يحتوي اسم الملف على أي من هذه العلامات: {signs} | المجلد {name} غير موجود. | “{name}” مجلد. | المتصفح',
  cs: 'Služby | Žádné dostupné služby | Skrýt ostatní | Zobrazit vše | Zpět | Znovu | Vyjmout | Kopírovat | Vložit | Smazat | Vybrat vše | Skutečná velikost | Zvětšit | Zmenšit | Celá obrazovka | Nástroje pro vývojáře | Minimalizovat | Zavřít okno | Uložit jako | Název | Umístění | Zrušit | Uložit | Nahradit | „{name}“ už existuje. Chcete soubor nahradit? | Název souboru nesmí obsahovat tyto znaky: {signs} | Složka {name} neexistuje. | „{name}“ je složka. | Prohlížeč',
  da: 'Tjenester | Ingen tilgængelige tjenester | Skjul andre | Vis alle | Fortryd | Gentag | Klip | Kopiér | Sæt ind | Slet | Vælg alt | Faktisk størrelse | Zoom ind | Zoom ud | Fuld skærm | Udviklerværktøjer | Minimer | Luk vindue | Gem som | Navn | Placering | Annuller | Gem | Erstat | “{name}” findes allerede. Vil du erstatte filen? | Et filnavn må ikke indeholde disse tegn: {signs} | Mappen {name} findes ikke. | “{name}” er en mappe. | Browser',
  nb: 'Tjenester | Ingen tilgjengelige tjenester | Skjul andre | Vis alle | Angre | Gjør om | Klipp ut | Kopier | Lim inn | Slett | Marker alt | Faktisk størrelse | Zoom inn | Zoom ut | Fullskjerm | Utviklerverktøy | Minimer | Lukk vindu | Lagre som | Navn | Plassering | Avbryt | Lagre | Erstatt | «{name}» finnes allerede. Vil du erstatte filen? | Et filnavn kan ikke inneholde disse tegnene: {signs} | Mappen {name} finnes ikke. | «{name}» er en mappe. | Nettleser',
  sv: 'Tjänster | Inga tillgängliga tjänster | Göm övriga | Visa alla | Ångra | Gör om | Klipp ut | Kopiera | Klistra in | Radera | Markera allt | Verklig storlek | Zooma in | Zooma ut | Helskärm | Utvecklarverktyg | Minimera | Stäng fönster | Spara som | Namn | Plats | Avbryt | Spara | Ersätt | ”{name}” finns redan. Vill du ersätta filen? | Ett filnamn får inte innehålla dessa tecken: {signs} | Mappen {name} finns inte. | ”{name}” är en mapp. | Webbläsare',
  nl: 'Voorzieningen | Geen voorzieningen beschikbaar | Verberg andere | Toon alles | Ongedaan maken | Opnieuw | Knippen | Kopiëren | Plakken | Verwijderen | Alles selecteren | Ware grootte | Inzoomen | Uitzoomen | Volledig scherm | Ontwikkelaarstools | Minimaliseren | Venster sluiten | Bewaar als | Naam | Locatie | Annuleer | Bewaar | Vervang | “{name}” bestaat al. Wilt u het bestand vervangen? | Een bestandsnaam mag deze tekens niet bevatten: {signs} | De map {name} bestaat niet. | “{name}” is een map. | Browser',
  id: 'Layanan | Tidak ada layanan yang tersedia | Sembunyikan Lainnya | Tampilkan Semua | Urungkan | Ulangi | Potong | Salin | Tempel | Hapus | Pilih Semua | Ukuran Sebenarnya | Perbesar | Perkecil | Layar Penuh | Alat Pengembang | Minimalkan | Tutup Jendela | Simpan sebagai | Nama | Lokasi | Batal | Simpan | Ganti | “{name}” sudah ada. Ingin menggantinya? | Nama file tidak boleh berisi tanda ini: {signs} | Folder {name} tidak ada. | “{name}” adalah folder. | Browser',
  ja: 'サービス | 使用できるサービスはありません | ほかを隠す | すべてを表示 | 取り消す | やり直す | カット | コピー | ペースト | 削除 | すべてを選択 | 実際のサイズ | 拡大 | 縮小 | フルスクリーン | デベロッパツール | しまう | ウインドウを閉じる | 別名で保存 | 名前 | 場所 | キャンセル | 保存 | 置き換える | “{name}”はすでに存在します。置き換えますか? | ファイル名には次の記号を使用できません: {signs} | フォルダ{name}はありません。 | “{name}”はフォルダです。 | ブラウザ',
  kk: 'Қызметтер | Қолжетімді қызмет жоқ | Басқаларын жасыру | Барлығын көрсету | Болдырмау | Қайталау | Қиып алу | Көшіру | Қою | Жою | Барлығын таңдау | Нақты өлшемі | Үлкейту | Кішірейту | Толық экран | Әзірлеуші құралдары | Терезені кішірейту | Терезені жабу | Басқаша сақтау | Аты | Орны | Болдырмау | Сақтау | Ауыстыру | «{name}» бұрыннан бар. Оны ауыстыру керек пе? | Файл атында мына таңбалар болмауы керек: {signs} | {name} қалтасы жоқ. | «{name}» — қалта. | Браузер',
  lt: 'Paslaugos | Tinkamų paslaugų nėra | Slėpti kitas | Rodyti visas | Anuliuoti | Grąžinti | Iškirpti | Kopijuoti | Įklijuoti | Ištrinti | Žymėti viską | Tikrasis dydis | Artinti | Tolinti | Visas ekranas | Programuotojo įrankiai | Sumažinti | Uždaryti langą | Įrašyti kaip | Pavadinimas | Vieta | Atšaukti | Įrašyti | Pakeisti | „{name}“ jau yra. Ar norite jį pakeisti? | Failo pavadinime negali būti šių ženklų: {signs} | Aplanko {name} nėra. | „{name}“ yra aplankas. | Naršyklė',
  lv: 'Pakalpojumi | Nav pieejamu pakalpojumu | Slēpt pārējās | Rādīt visas | Atsaukt | Atcelt atsaukšanu | Izgriezt | Kopēt | Ielīmēt | Dzēst | Atlasīt visu | Faktiskais lielums | Tuvināt | Tālināt | Pilnekrāna režīms | Izstrādātāju rīki | Minimizēt | Aizvērt logu | Saglabāt kā | Nosaukums | Vieta | Atcelt | Saglabāt | Aizstāt | “{name}” jau pastāv. Vai vēlaties to aizstāt? | Faila nosaukumā nedrīkst būt šīs zīmes: {signs} | Mapes {name} nav. | “{name}” ir mape. | Pārlūks',
  pl: 'Usługi | Brak dostępnych usług | Ukryj pozostałe | Pokaż wszystkie | Cofnij | Ponów | Wytnij | Kopiuj | Wklej | Usuń | Zaznacz wszystko | Rzeczywista wielkość | Powiększ | Pomniejsz | Pełny ekran | Narzędzia deweloperskie | Zminimalizuj | Zamknij okno | Zapisz jako | Nazwa | Miejsce | Anuluj | Zapisz | Zastąp | „{name}” już istnieje. Czy zastąpić ten plik? | Nazwa pliku nie może zawierać tych znaków: {signs} | Folder {name} nie istnieje. | „{name}” to folder. | Przeglądarka',
  ro: 'Servicii | Niciun serviciu disponibil | Ascunde altele | Afișează tot | Anulează | Refă | Taie | Copiază | Lipește | Șterge | Selectează tot | Dimensiune reală | Mărește | Micșorează | Ecran complet | Instrumente pentru dezvoltatori | Minimizează | Închide fereastra | Salvează ca | Nume | Loc | Anulează | Salvează | Înlocuiește | „{name}” există deja. Doriți să îl înlocuiți? | Numele unui fișier nu poate conține aceste semne: {signs} | Dosarul {name} nu există. | „{name}” este un dosar. | Browser',
  ru: 'Службы | Нет подходящих служб | Скрыть остальные | Показать все | Отменить | Повторить | Вырезать | Скопировать | Вставить | Удалить | Выбрать все | Фактический размер | Увеличить | Уменьшить | Полноэкранный режим | Инструменты разработчика | Свернуть | Закрыть окно | Сохранить как | Имя | Место | Отменить | Сохранить | Заменить | «{name}» уже существует. Заменить этот файл? | Имя файла не может содержать эти знаки: {signs} | Папки {name} нет. | «{name}» — это папка. | Браузер',
  th: 'บริการ | ไม่มีบริการที่ใช้ได้ | ซ่อนแอปอื่น | แสดงทั้งหมด | เลิกทำ | ทำซ้ำ | ตัด | คัดลอก | วาง | ลบ | เลือกทั้งหมด | ขนาดจริง | ซูมเข้า | ซูมออก | เต็มหน้าจอ | เครื่องมือสำหรับนักพัฒนา | ย่อหน้าต่าง | ปิดหน้าต่าง | บันทึกเป็น | ชื่อ | ตำแหน่ง | ยกเลิก | บันทึก | แทนที่ | มี “{name}” อยู่แล้ว ต้องการแทนที่หรือไม่ | ชื่อไฟล์ต้องไม่มีเครื่องหมายเหล่านี้: {signs} | ไม่มีโฟลเดอร์ {name} | “{name}” เป็นโฟลเดอร์ | เบราว์เซอร์',
  tr: 'Servisler | Kullanılabilir servis yok | Diğerlerini Gizle | Tümünü Göster | Geri Al | Yinele | Kes | Kopyala | Yapıştır | Sil | Tümünü Seç | Gerçek Boyut | Büyüt | Küçült | Tam Ekran | Geliştirici Araçları | Simge Durumuna Küçült | Pencereyi Kapat | Farklı Kaydet | Ad | Konum | İptal | Kaydet | Değiştir | “{name}” zaten var. Değiştirmek istiyor musunuz? | Dosya adında şu işaretler bulunamaz: {signs} | {name} klasörü yok. | “{name}” bir klasör. | Tarayıcı',
  uk: 'Служби | Немає відповідних служб | Сховати інші | Показати всі | Скасувати | Повторити | Вирізати | Скопіювати | Вставити | Видалити | Вибрати все | Фактичний розмір | Збільшити | Зменшити | На весь екран | Інструменти розробника | Згорнути | Закрити вікно | Зберегти як | Назва | Місце | Скасувати | Зберегти | Замінити | «{name}» уже існує. Замінити цей файл? | Назва файлу не може містити ці знаки: {signs} | Папки {name} немає. | «{name}» — це папка. | Браузер',
  vi: 'Dịch vụ | Không có dịch vụ nào | Ẩn ứng dụng khác | Hiện tất cả | Hoàn tác | Làm lại | Cắt | Sao chép | Dán | Xóa | Chọn tất cả | Kích thước thực | Phóng to | Thu nhỏ | Toàn màn hình | Công cụ cho nhà phát triển | Thu vào Dock | Đóng cửa sổ | Lưu thành | Tên | Vị trí | Hủy | Lưu | Thay thế | “{name}” đã tồn tại. Bạn có muốn thay thế không? | Tên tệp không được chứa các ký hiệu này: {signs} | Không có thư mục {name}. | “{name}” là một thư mục. | Trình duyệt',
};

/** Returns the texts in the first of the user's languages, or in English if that one is missing. */
export function systemTexts(languages: readonly string[]): SystemTexts {
  const language = (languages[0] ?? '').split('-')[0]!.toLowerCase();
  const words = Object.hasOwn(others, language) ? others[language]!.split(' | ') : undefined;
  if (!words) return english;
  return Object.fromEntries(Object.keys(english).map((name, at) => [name, words[at]!])) as SystemTexts;
}
