/*
 * Picks the language for a request and translates the server's own English texts into it. The
 * English wording itself is the key: Say() looks for the row of kWords that begins with it and
 * takes the column whose number equals the place of the chosen locale in Locales::All(). The
 * columns and the locales therefore have to stay in the same order. Whatever can't be translated
 * comes back in English, so a gap in the table shows up as an English text and not as an error.
 */
#include "local/backend/Words.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "engine/platform/Locales.h"

namespace zevrin::local {

namespace {

using engine::Locales;

/// The same in each of the languages, in their order. A house's name is missing: by it the client
/// finds its model. So is "Energy", by which it knows what is measured in units of energy.
const std::vector<std::string_view> kWords[] = {
    {"password", "Passwort", "contraseña", "пароль", "parola", "парола"},
    // Why a balance has changed
    {"Welcome gift", "Willkommensgeschenk", "Regalo de bienvenida", "Приветственный подарок",
     "Hoş geldin hediyesi", "Подарък за добре дошли"},
    {"Coin", "Münze", "Moneda", "Монета", "Jeton", "Монета"},
    {"Lootboxes", "Lootboxen", "Cajas sorpresa", "Лутбоксы", "Ganimet kutuları", "Кутии с награди"},
    {"Event space", "Veranstaltungsort", "Espacio para eventos", "Место для встреч",
     "Etkinlik alanı", "Място за събития"},
    {"Springs", "Sprungfedern", "Muelles", "Пружины", "Yaylar", "Пружини"},
    {"Stacking", "Stacking", "Stacking", "Стейкинг", "Stacking", "Стейкинг"},
    {"Race prize", "Renngewinn", "Premio de carrera", "Приз за гонку", "Yarış ödülü",
     "Награда от състезание"},
    {"Land", "Land", "Terreno", "Земля", "Arsa", "Земя"},
    {"Top-up", "Aufladung", "Recarga", "Пополнение", "Yükleme", "Зареждане"},
    {"Withdrawal", "Auszahlung", "Retirada", "Вывод", "Para çekme", "Теглене"},
    // The market
    {"The first morning", "Der erste Morgen", "La primera mañana", "Первое утро", "İlk sabah",
     "Първата сутрин"},
    {"A postcard from the room where everybody begins.",
     "Eine Postkarte aus dem Zimmer, in dem alle anfangen.",
     "Una postal de la habitación donde todos empiezan.", "Открытка из комнаты, где все начинают.",
     "Herkesin başladığı odadan bir kartpostal.", "Картичка от стаята, в която всички започват."},
    {"Above the city", "Über der Stadt", "Sobre la ciudad", "Над городом", "Şehrin üstünde",
     "Над града"},
    {"A postcard of an evening by the fire.", "Eine Postkarte von einem Abend am Feuer.",
     "Una postal de una noche junto al fuego.", "Открытка с вечером у костра.",
     "Ateş başında bir akşamın kartpostalı.", "Картичка от вечер край огъня."},
    {"Around the pond", "Um den Teich", "Alrededor del estanque", "Вокруг пруда",
     "Göletin çevresinde", "Около езерото"},
    {"A postcard for those who have run against the clock.",
     "Eine Postkarte für alle, die gegen die Uhr gelaufen sind.",
     "Una postal para quien ha corrido contra el reloj.", "Открытка для тех, кто бежал на время.",
     "Zamana karşı koşanlar için bir kartpostal.",
     "Картичка за онези, които са тичали срещу времето."},
    {"Flower", "Blume", "Flor", "Цветок", "Çiçek", "Цвете"},
    {"It was in a lootbox.", "Sie war in einer Lootbox.", "Estaba en una caja sorpresa.",
     "Он был в лутбоксе.", "Bir ganimet kutusundan çıktı.", "Беше в кутия с награда."},
    {"The balance is too low", "Das Guthaben reicht nicht", "El saldo no alcanza",
     "Недостаточно средств", "Bakiye yetersiz", "Балансът не стига"},
    {"Somebody else has bought some of that", "Jemand anders hat etwas davon gekauft",
     "Otra persona ha comprado algo de eso", "Кто-то уже купил часть этого",
     "Bunların bir kısmını başkası aldı", "Друг е купил част от това"},
    {"There is nothing in the cart", "Der Warenkorb ist leer", "El carrito está vacío",
     "Корзина пуста", "Sepet boş", "Количката е празна"},
    // The city
    {"Room enough on a single plot.", "Hat auf einer Parzelle Platz.", "Cabe en una sola parcela.",
     "Хватит одного участка.", "Tek bir arsaya sığar.", "Побира се на един парцел."},
    {"Needs two plots side by side.", "Braucht zwei Parzellen nebeneinander.",
     "Necesita dos parcelas contiguas.", "Нужны два соседних участка.", "Yan yana iki arsa ister.",
     "Нужни са два съседни парцела."},
    {"Pilot's house", "Lotsenhaus", "Casa del práctico", "Дом лоцмана", "Kılavuz kaptanın evi",
     "Къщата на лоцмана"},
    {"A step from the water.", "Nur ein Schritt bis zum Wasser.", "A un paso del agua.",
     "В шаге от воды.", "Suya bir adım.", "На крачка от водата."},
    {"Clerk's house", "Schreiberhaus", "Casa del escribano", "Дом писаря", "Kâtibin evi",
     "Къщата на писаря"},
    {"Quiet, under old trees.", "Ruhig, unter alten Bäumen.", "Tranquila, bajo árboles viejos.",
     "Тихо, под старыми деревьями.", "Sessiz, yaşlı ağaçların altında.",
     "Тихо, под стари дървета."},
    {"Lighthouse", "Leuchtturm", "Faro", "Маяк", "Deniz feneri", "Фар"},
    {"Shows ships the way since 1871.", "Weist Schiffen seit 1871 den Weg.",
     "Guía a los barcos desde 1871.", "Указывает путь кораблям с 1871 года.",
     "1871'den beri gemilere yol gösterir.", "Показва пътя на корабите от 1871 г."},
    {"The harbour master", "Der Hafenmeister", "El capitán del puerto", "Начальник порта",
     "Liman başkanı", "Началникът на пристанището"},
    {"Town hall", "Rathaus", "Ayuntamiento", "Ратуша", "Belediye", "Кметство"},
    {"Where plots are entered into the books.", "Hier werden Parzellen eingetragen.",
     "Donde se registran las parcelas.", "Здесь записывают участки.",
     "Arsaların deftere yazıldığı yer.", "Тук се вписват парцелите."},
    {"The city", "Die Stadt", "La ciudad", "Город", "Şehir", "Градът"},
    {"Battery works", "Batteriewerk", "Fábrica de baterías", "Завод батарей", "Batarya fabrikası",
     "Завод за батерии"},
    {"Where batteries are put to work.", "Hier kommen Batterien zum Einsatz.",
     "Donde las baterías se ponen a trabajar.", "Здесь батареи включают в работу.",
     "Bataryaların işe koşulduğu yer.", "Тук батериите започват работа."},
    // The festival
    {"Paper lantern", "Papierlaterne", "Farolillo de papel", "Бумажный фонарик", "Kâğıt fener",
     "Хартиен фенер"},
    {"Everybody who comes to the festival gets one.", "Die bekommen alle, die zum Festival kommen.",
     "Se lo dan a todos los que vienen al festival.",
     "Его получают все, кто приходит на фестиваль.", "Festivale gelen herkese bir tane verilir.",
     "Получава го всеки, който дойде на фестивала."},
    {"Golden feather", "Goldene Feder", "Pluma dorada", "Золотое перо", "Altın tüy", "Златно перо"},
    {"It lay in the ravens' chest.", "Sie lag in der Truhe der Raben.",
     "Estaba en el cofre de los cuervos.", "Оно лежало в сундуке воронов.",
     "Kuzgunların sandığındaydı.", "Беше в сандъка на гарваните."},
    {"The chest is locked", "Die Truhe ist verschlossen", "El cofre está cerrado", "Сундук заперт",
     "Sandık kilitli", "Сандъкът е заключен"},
    {"There is none left", "Es ist keins mehr da", "Ya no queda ninguno", "Больше не осталось",
     "Hiç kalmadı", "Не е останало нищо"},
    {"Cinema", "Kino", "Cine", "Кино", "Sinema", "Кино"},
    {"That is all for today", "Das war alles für heute", "Eso es todo por hoy",
     "На сегодня это всё", "Bugünlük bu kadar", "Това е всичко за днес"},
    {"This address is not invited", "Diese Adresse ist nicht eingeladen",
     "Esta dirección no está invitada", "Этот адрес не приглашён", "Bu adres davetli değil",
     "Този адрес не е поканен"},
    {"How to make a space", "Wie man einen Raum baut", "Cómo hacer un espacio",
     "Как сделать пространство", "Bir mekân nasıl yapılır", "Как се прави пространство"},
    {"Stage", "Bühne", "Escenario", "Сцена", "Sahne", "Сцена"},
    {"Pond", "Teich", "Estanque", "Пруд", "Gölet", "Езерце"},
    {"Photos", "Fotos", "Fotos", "Фото", "Fotoğraf", "Снимки"},
    {"Games", "Spiele", "Juegos", "Игры", "Oyunlar", "Игри"},
    // What its ravens ask
    {"How many of us live at the festival?", "Wie viele von uns leben auf dem Festival?",
     "¿Cuántos de nosotros vivimos en el festival?", "Сколько нас живёт на фестивале?",
     "Festivalde kaçımız yaşıyoruz?", "Колко от нас живеят на фестивала?"},
    {"What is in the sky when the evening begins?", "Was ist am Himmel, wenn der Abend beginnt?",
     "¿Qué hay en el cielo cuando empieza la noche?", "Что в небе, когда начинается вечер?",
     "Akşam başlarken gökyüzünde ne var?", "Какво има в небето, когато започне вечерта?"},
    {"What colour is the boat's sail?", "Welche Farbe hat das Segel des Bootes?",
     "¿De qué color es la vela del barco?", "Какого цвета парус у лодки?",
     "Teknenin yelkeni ne renk?", "Какъв цвят е платното на лодката?"},
    {"How many can steer it at a time?", "Wie viele können es zugleich steuern?",
     "¿Cuántos pueden llevarlo a la vez?", "Сколько человек могут править ею сразу?",
     "Onu aynı anda kaç kişi sürebilir?", "Колко души могат да я управляват едновременно?"},
    {"How many films does the cinema show?", "Wie viele Filme zeigt das Kino?",
     "¿Cuántas películas pone el cine?", "Сколько фильмов идёт в кино?",
     "Sinemada kaç film oynuyor?", "Колко филма дава киното?"},
    {"What grows there while you watch?", "Was wächst dort, während du zuschaust?",
     "¿Qué crece allí mientras miras?", "Что там растёт, пока вы смотрите?",
     "Sen izlerken orada ne büyüyor?", "Какво расте там, докато гледаш?"},
    {"How many arms has the drone?", "Wie viele Arme hat die Drohne?",
     "¿Cuántos brazos tiene el dron?", "Сколько лучей у дрона?", "Dronun kaç kolu var?",
     "Колко рамена има дронът?"},
    {"And what does it bring home?", "Und was bringt sie mit nach Hause?", "¿Y qué trae a casa?",
     "И что он приносит домой?", "Peki eve ne getirir?", "И какво носи у дома?"},
    {"How many steps lead up to the stage?", "Wie viele Stufen führen auf die Bühne?",
     "¿Cuántos escalones suben al escenario?", "Сколько ступеней ведут на сцену?",
     "Sahneye kaç basamak çıkıyor?", "Колко стъпала водят към сцената?"},
    {"Where is the chest that our keys fit?", "Wo steht die Truhe, zu der unsere Schlüssel passen?",
     "¿Dónde está el cofre de nuestras llaves?", "Где сундук, к которому подходят наши ключи?",
     "Anahtarlarımızın açtığı sandık nerede?", "Къде е сандъкът за нашите ключове?"},
    {"Red", "Rot", "Rojo", "Красный", "Kırmızı", "Червен"},
    {"Blue", "Blau", "Azul", "Синий", "Mavi", "Син"},
    {"Yellow", "Gelb", "Amarillo", "Жёлтый", "Sarı", "Жълт"},
    {"Green", "Grün", "Verde", "Зелёный", "Yeşil", "Зелен"},
    {"Snow", "Schnee", "Nieve", "Снег", "Kar", "Сняг"},
    {"Fireworks", "Feuerwerk", "Fuegos artificiales", "Фейерверк", "Havai fişekler", "Фойерверки"},
    {"Balloons", "Ballons", "Globos", "Шары", "Balonlar", "Балони"},
    {"A tree", "Ein Baum", "Un árbol", "Дерево", "Bir ağaç", "Дърво"},
    {"A coin", "Eine Münze", "Una moneda", "Монета", "Bir jeton", "Монета"},
    {"A queue", "Eine Schlange", "Una cola", "Очередь", "Bir kuyruk", "Опашка"},
    {"Fish", "Fische", "Peces", "Рыбу", "Balık", "Риба"},
    {"Pictures", "Bilder", "Fotos", "Снимки", "Resimler", "Снимки"},
    {"Coffee", "Kaffee", "Café", "Кофе", "Kahve", "Кафе"},
    {"In the pond", "Im Teich", "En el estanque", "В пруду", "Gölette", "В езерцето"},
    {"On the stage", "Auf der Bühne", "En el escenario", "На сцене", "Sahnede", "На сцената"},
    {"Under the big tree", "Unter dem großen Baum", "Bajo el árbol grande", "Под большим деревом",
     "Büyük ağacın altında", "Под голямото дърво"},
    // Pages in the browser
    {"Pay", "Bezahlen", "Pagar", "Оплатить", "Öde", "Плати"},
    {"Buy", "Kaufen", "Comprar", "Купить", "Satın al", "Купи"},
    {"Thank you, that is paid. You can go back to Zevrin.",
     "Danke, das ist bezahlt. Du kannst zu Zevrin zurückkehren.",
     "Gracias, está pagado. Puedes volver a Zevrin.",
     "Спасибо, оплачено. Можно вернуться в Zevrin.", "Teşekkürler, ödendi. Zevrin'e dönebilirsin.",
     "Благодарим, платено е. Можеш да се върнеш в Zevrin."},
    {"This order has expired.", "Diese Bestellung ist abgelaufen.", "Este pedido ha caducado.",
     "Срок этого заказа истёк.", "Bu siparişin süresi doldu.", "Тази поръчка е изтекла."},
    {"There is no such order.", "Diese Bestellung gibt es nicht.", "No existe ese pedido.",
     "Такого заказа нет.", "Böyle bir sipariş yok.", "Няма такава поръчка."},
    {"They are yours. You can go back to Zevrin.",
     "Sie gehören dir. Du kannst zu Zevrin zurückkehren.", "Son tuyos. Puedes volver a Zevrin.",
     "Они ваши. Можно вернуться в Zevrin.", "Artık senin. Zevrin'e dönebilirsin.",
     "Твои са. Можеш да се върнеш в Zevrin."},
    {"A battery", "Eine Batterie", "Una batería", "Батарея", "Bir batarya", "Батерия"},
    {"Get it", "Holen", "Conseguirla", "Получить", "Al", "Вземи"},
    {"It is yours. You can go back to Zevrin.", "Sie gehört dir. Du kannst zu Zevrin zurückkehren.",
     "Es tuya. Puedes volver a Zevrin.", "Она ваша. Можно вернуться в Zevrin.",
     "Artık senin. Zevrin'e dönebilirsin.", "Твоя е. Можеш да се върнеш в Zevrin."},
    {"A meetup", "Ein Treffen", "Un encuentro", "Встреча", "Bir buluşma", "Среща"},
    {"In Zevrin, choose “Meetup” in the menu, then “New, rented or by link”, and paste this page's "
     "address.",
     "Wähle in Zevrin im Menü „Treffen“, dann „Neu, gemietet oder per Link“, und füge die Adresse "
     "dieser Seite ein.",
     "En Zevrin, elige «Encuentro» en el menú, luego «Nuevo, alquilado o por enlace», y pega la "
     "dirección de esta página.",
     "В Zevrin выберите в меню «Встреча», затем «Новая, арендованная, по ссылке» и вставьте адрес "
     "этой страницы.",
     "Zevrin'de menüden “Buluşma”yı, sonra “Yeni, kiralık veya bağlantıyla”yı seç ve bu sayfanın "
     "adresini yapıştır.",
     "В Zevrin избери от менюто „Среща“, после „Нова, наета или с връзка“, и постави адреса на "
     "тази страница."},
    {"Terms of sale", "Verkaufsbedingungen", "Condiciones de venta", "Условия продажи",
     "Satış koşulları", "Условия за продажба"},
    {"This world runs on a machine of its own, and its money is play money. Nothing here can be "
     "bought or sold for any other.",
     "Diese Welt läuft auf einem eigenen Rechner, und ihr Geld ist Spielgeld. Für anderes kann "
     "hier nichts gekauft oder verkauft werden.",
     "Este mundo funciona en una máquina propia y su dinero es de juguete. Aquí no se puede "
     "comprar ni vender nada por otro.",
     "Этот мир работает на отдельном компьютере, и деньги в нём игрушечные. За настоящие здесь "
     "ничего нельзя ни купить, ни продать.",
     "Bu dünya kendi makinesinde çalışır ve parası oyun parasıdır. Burada başka bir parayla "
     "hiçbir şey alınıp satılamaz.",
     "Този свят работи на собствена машина и парите му са за игра. С други тук нищо не може да "
     "се купи или продаде."},
    {"Privacy policy", "Datenschutz", "Política de privacidad", "Политика конфиденциальности",
     "Gizlilik politikası", "Поверителност"},
    {"What you enter stays on the machine that runs this world, in a file that its owner can read. "
     "Passwords are kept there as hashes only.",
     "Was du eingibst, bleibt auf dem Rechner, auf dem diese Welt läuft, in einer Datei, die "
     "sein Besitzer lesen kann. Von Passwörtern stehen dort nur Hashwerte.",
     "Lo que escribes se queda en la máquina donde funciona este mundo, en un archivo que su "
     "dueño puede leer. De las contraseñas solo se guarda un hash.",
     "Всё, что вы вводите, остаётся на компьютере, где работает этот мир, в файле, который может "
     "прочесть его владелец. Пароли хранятся там только в виде хешей.",
     "Girdiklerin bu dünyanın çalıştığı makinede, sahibinin okuyabildiği bir dosyada kalır. "
     "Parolalar orada yalnızca özet olarak tutulur.",
     "Каквото въведеш, остава на машината, на която работи този свят, във файл, който "
     "собственикът ѝ може да чете. От паролите там се пазят само хешове."},
};

}  // namespace

// Returns the code of the first known language that the request names, or that of the first
// locale. The code is taken from the locale found and not from the request, so callers get one of
// the server's own codes, whatever the client has sent. WebPage::For() writes it into the page's
// lang attribute, and Say() turns it back into a locale.
std::string LanguageOf(const engine::HttpRequest& request) {
  // The order is the priority: the app's own header beats the query, and the query beats what the
  // browser sends by itself. All three values are copied into the list before the first is tried,
  // so they stay valid throughout the loop. They have to be of one type, or the list would not
  // compile.
  for (const auto& language : {request.headers.Get("X-App-Lang"), request.Query().Get("lang"),
                               request.headers.Get("Accept-Language")}) {
    // An unknown value doesn't end the search. If the app's header names a language that has no
    // locale, the query and then the browser's header still get their turn.
    if (const auto* known = Locales::Named(language)) return known->code;
  }
  // This needs at least one locale in the list. The first one has place 0, which in kWords is the
  // English column, so a request that names no known language is answered in English. Another
  // locale at the front would change both that default and the meaning of every column.
  return Locales::All().front().code;
}

// Translates one text for one request. "Coin" becomes "Münze" for the locale at place 1 and
// "Moneda" for the one at place 2. Nothing is remembered between calls, so the language is worked
// out again for each text. It can be given any text, even one that isn't in the table, as the
// wallet does with the stored descriptions of transactions.
std::string Say(const engine::HttpRequest& request, const std::string& english) {
  // Goes through the rows one by one and compares the whole text: "coin" or "Coin." would not find
  // "Coin". Whoever rewords a text where it is used has to reword the first entry of its row as
  // well, or the translations are no longer found. If two rows began alike, the first would win
  // and the second would be out of reach. No row may be empty, since front() is taken of each that
  // is looked at.
  const auto* words =
      std::ranges::find(kWords, english, [](const auto& row) { return row.front(); });
  // A text without a row passes through unchanged and without a message. That is how names which
  // the client needs in English, such as those of the houses, get by: they are simply left out of
  // the table. The end has to be tested here, before the row is read below.
  if (words == std::end(kWords)) return english;
  // LanguageOf() returns the code of a locale, so what Named() is asked for here is a code that a
  // locale itself carries, not raw text from the request.
  const auto* locale = Locales::Named(LanguageOf(request));
  // The distance from the start of the list is the locale's place in it, which works because
  // Named() points into that same list. Moving a locale within Locales::All() therefore means
  // moving its column in every row of kWords; otherwise texts come out in the wrong language and
  // nothing reports it.
  const auto place = static_cast<std::size_t>(locale - Locales::All().data());
  // A row may be shorter than the list of locales. With a seventh locale at the end of the list,
  // its place would be 6, and a row of six words would fail this test instead of being read past
  // its end. So a new language belongs at the end of both, and its rows can be filled in bit by
  // bit. The entries are views of string literals, and the caller gets a copy of its own.
  if (place < words->size()) return std::string((*words)[place]);
  // Reached only if the row exists but has no entry for this locale. Unlike a text without a row,
  // which may be meant to stay English, this is a gap in the translation, so it is reported along
  // with the locale and the text that lacks it.
  Locales::TellOfMissing(*locale, english);
  // The reader still gets a usable text, in English, and the request goes on as usual.
  return english;
}

}  // namespace zevrin::local
