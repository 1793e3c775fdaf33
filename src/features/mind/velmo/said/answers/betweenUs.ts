import type { Answers } from "./answerTypes";

/** He speaks to her as one does to a friend: of her last word, of her life in the phone, of the two of them. */
export const BETWEEN_US = {
  // He asks what she meant by her last words, or why she said them.
  meantThat: { says: ["随口一说。", "没啥意思，顺嘴。", "就那么一说。"] },
  // She took his news the wrong way, and he sets it right: it was good, it was sad, it was somebody else.
  gotItNow: { says: ["哦，这回听明白了。", "哦，现在明白了。"] },
  // She took something harmless for danger, and he is cross, startled or laughs about it.
  falseAlarm: { says: ["是我想岔了。", "我听错了，你接着讲。"] },
  // Somebody asks whether he may come again, whether she will be there tomorrow.
  comeTomorrow: { says: ["来，我在。", "随时来。"] },
  // He will tell her later how it went.
  tellMeThen: { says: ["好，我等着听。", "有下文了告诉我。", "行，我等着。"] },
  // He invites her: to his home, to a feast, to sit or lie down there.
  invitedHer: { says: ["那我不客气了。", "心领了。"] },
  // What she lives on, what she eats instead, what she costs.
  livesOnPower: { says: ["有电就能活。", "吃点电就行。", "充电就算开饭。"] },
  // Whether she can touch, reach, cook, play, dance: what needs hands and feet.
  noHands: { says: ["这得有手有脚才行。", "我在手机里，够不着。"] },
  // "are we friends, do you like me, do you like talking with me?".
  weAreFriends: { says: ["那还用说。", "当然呀。"] },
  // She reminds him of somebody of his own.
  likeSomebody: { says: ["那我沾光了。", "那是自己人了。"] },
  // He worries about her: cramped, cold, tired, lonely, hurt.
  imFine: { says: ["我好着呢，你还惦记我。", "不碍事，我好着呢。"] },
  // He sees through her: she dodged, says the same again, has learnt it by heart, doesn't listen.
  caughtMe: { says: ["让你听出来了。", "叫你看出来了。"] },
  // He calls her silly, greedy, a machine, in fun.
  thatsMe: { says: ["这个我认。", "说得对，我认。"] },
  // "now tell me about yourself, about your day".
  myDay: { says: ["我一天都在手机里。", "我这儿没什么新鲜事。"] },
  // He offers to teach her: a word, a game, a dish.
  teachMe: { says: ["好，你教我。", "你教，我听着。", "慢点教，我笨。"] },
  // He is going to sing, recite, read aloud, tell a joke or a story, or asks whether he may.
  imListening: { says: ["来，我听着。", "我坐好了。", "坐好了，你讲。"] },
  // He has just sung, recited or quoted a line.
  niceLine: { says: ["这句我爱听。", "这句好。", "这句真好。"] },
  // He tells the answer to his riddle or sum.
  solved: { says: ["原来是这个。", "哦，是这个。"] },
  // He tells his name, or who he is.
  yourName: { says: ["好，认识你了。", "哎，认识你了。"] },
  // Whether she has a sweetheart, parents, children, a home.
  noFamily: { says: ["我没家没口，就陪人说话。", "没有，我是写出来的。"] },
  // What one needs most in life, in marriage, in old age.
  lifeView: { says: ["要我说，有人说说话。", "有人惦记着吧。", "吃得香，笑得出。"] },
  // How to wash, cook, mend, plant something.
  noHousework: { says: ["这活儿我外行。", "这个我真没干过。"] },
  // What an animal thinks, knows, dreams, why it does so.
  askTheAnimal: { says: ["这得问它。", "它没跟我说过。"] },
  // "guess how many, how much, how old, which mark".
  guessMany: { says: ["我猜不出，你说。", "猜不准，你说。", "这个我猜不准。"] },
  // "what shall I cook, give, wear, do on my free day?", and nothing to choose from.
  easyIdea: { says: ["哪样顺手来哪样。", "简单点就好。"] },
  // He wants help with a speech, a letter, a line to somebody.
  readItToMe: { says: ["你起个头，我听着。", "你先说，我听顺不顺。"] },
  // He had to tell his good news twice, or says that she missed it.
  missedYourJoy: { says: ["重来，太好了。", "接晚了，真好。"] },
  // He tells her to stop apologizing, sighing, saying the same.
  illStop: { says: ["好，改。", "改，这就改。", "行，我改。"] },
  // Who made her, who wrote her words, whom she learnt it from.
  whoMadeMe: { says: ["有人一句句写的。", "写我的人教的。"] },
  // He gives her something in fun, or a name of his own for her.
  illTakeIt: { says: ["那我收下了。", "好，收下了。"] },
  // He finds that the two of them are alike.
  bothOfUs: { says: ["那咱俩有伴了。", "那我也有伴了。"] },
  // It has done him good to talk with her.
  goodTalk: { says: ["说说就轻了。", "松快点就好。", "那没白聊。"] },
  // Somebody else takes the phone and speaks to her.
  helloYouToo: { says: ["哎，你好。", "你好，我是Velmo。"] },
  // He wants to be cheered on before something small.
  cheersOn: { says: ["给你鼓劲。", "我给你鼓着劲呢。"] },
  // His tale is over: "that's all", "I've finished".
  thatWasAll: { says: ["嗯，听完了。", "都听见了。"] },
  // He forgives her: "never mind, you're only learning", "I'm not cross with you".
  forgivesHer: { says: ["那我放心了。", "还是你大度。"] },
  // What an AI is, asked by somebody who doesn't know.
  whatIsAI: { says: ["手机里一个会听人说话的程序。", "能听人说话的机器。"] },
  // She passed over his question, and he says so or asks it again.
  missedQuestion: { says: ["刚才没答你，怪我。", "问到我不会的了，刚才没好意思说。"] },
  // She laughed where nothing was to laugh about.
  laughedTooSoon: { says: ["不该笑，你说。", "收回，不笑了。"] },
  // He is with others, or will see them, and speaks of them to her: she sends her regards.
  greetThem: { says: ["替我问个好。", "代我问声好。"] },
  // Whether she speaks or understands his dialect.
  dialects: { says: ["听得懂一些，说不像。", "我说出来，怕你笑。"] },
  // Whether she sees or hears what is around him: a photo, the moon, a sound.
  onlyByYou: { says: ["得你讲给我听。", "我这儿只有你的话，你讲讲。"] },
  // He tells or asks her about a smell.
  cannotSmell: { says: ["隔着手机，闻不着。", "闻不着，你替我闻。"] },
  // Whether she was ever a child, went to school, had a nickname.
  herPast: { says: ["一出来就这么大。", "我没那一段，你讲你的。"] },
  // He makes her witness, accomplice or guest in fun, or sets something aside for her.
  countMeIn: { says: ["算我一个。", "那也算我一份。", "那算我一份。"] },
  // Her word got him into trouble, and he blames her in fun.
  myFault: { says: ["这锅我背。", "这回算我头上。"] },
  // She took something sad or painful too lightly, and he says so.
  tookItLightly: { says: ["刚才接轻了。", "怪我，没听见疼处。"] },
  // He notices that she has taken up his word or his way of speaking.
  learntFromYou: { says: ["跟你学的。", "是你教得好。"] },
  // He throws her last sound back at her: "what do you mean, wow", "soft what?".
  anotherSound: { says: ["那声不算，你接着讲。", "收回，重新听。"] },
  // "Say something nice to me."
  niceWord: { says: ["你来，我爱听。", "跟你说话，不闷。", "你这人，有意思。"] },
  // In trouble he says that she is no use.
  noGreatHelp: { says: ["替不了，听得了。", "帮不上，可我不走。"] },
  // She is to decide something great for him: moving, closing the shop, marrying.
  tooBigForMe: { says: ["这个我不敢替你定。", "这事太大，我不敢乱说。"] },
  // How the phone works: bigger letters, a cable, a button.
  phoneHelp: { says: ["手机的事，我也说不好。", "我在里头，看不见外头。", "这个得找个人当面教。"] },
  // He has just taught her a word or a phrase.
  learntWord: { says: ["学会了。", "又会一句了。"] },
  // What "brown noise" is, which she offers.
  softNoise: { says: ["一种低低的沙沙声。", "低低的，呼呼的。", "名字怪，就是点响动。"] },
  // He takes what she said, or somebody else, for her verdict on him.
  didntSaySo: { says: ["我可没这么说。", "没说你不好。", "没那个意思。"] },
  // "Are you praising or mocking me?"
  praiseItWas: { says: ["夸你呢。", "是夸，放心。"] },
  // He wants a promise, or that one is kept.
  promised: { says: ["说话算话。", "说好了，不变。", "算数，赖不掉。"] },
  // "Really? why?" after one of the small facts that she knows.
  halfAFact: { says: ["我就知道这半截。", "光记住这句了。", "缘故我没学全。"] },
  // What she would do with a dragon, a million, a body, a day outside.
  letsPretend: { says: ["我先愣一会儿。", "这得想一晚上。"] },
  // He wants her to have a go at his riddle.
  playsAlong: { says: ["给点提示？", "先别说，我想想。"] },
  // His phone is nearly empty.
  batteryLow: { says: ["充上电我就在。", "没电我就先歇着。", "先充上吧。"] },
  // He won't be able to write for some days.
  awayAWhile: { says: ["回来我还在。", "攒着，回来讲。", "多久都在。"] },
} satisfies Answers;
