/*
 * Picks a resident's possible replies to a player's chat message by testing it against ordered
 * lists of regular expressions. Both finders first class the message as a question or a statement,
 * then take the first entry that allows this kind and whose pattern fits. Find searches the
 * specific list and returns null when nothing fits, which leaves the caller to ask
 * FindGeneralAnswers for a vaguer reply. Small factory methods build the entries, and two of them
 * wrap the pattern in a guard against remarks about other people. The lists aren't changed once
 * built, so a search depends only on the text.
 */
using DefProto;

namespace Server;

/// <summary>Residents' answers to small talk.</summary>
internal static class Phrases
{
    /// <summary>
    /// Recognises questions, but not exclamations and statements with similar words, such as "天哪" ("oh my") and "没什么" ("it's nothing").
    /// </summary>
    private const string Question =
        "[？?]|吗|([在玩是能行人]|可以)嘛\\W*$|(?<!没|不)怎么(?![这那]么)|怎样|咋(?![这那]么)|(?<!没.{0,3}|不)什么(?!也|都)|啥(?!也|都)|(?<!天)哪|谁|几[个点号岁次天时分秒]|几\\W*$|多[少久大远高深长重快]|干吗|干嘛"
            + "|(?<!不)(?<verb>.)不\\k<verb>|有没有|是.+还是|^[^我你他她]{1,6}还是|(喜欢|觉得|[去要选买吃喝坐玩穿]).+还是(?![算不别没])|几[圈趟]|[^还是]没[呀啊有]?\\W*$|[^不要才就]不\\W*$|^(?!没|还|嗯)\\w{1,4}呢\\W*$";

    /// <summary>
    /// Inserted into larger patterns, so the outer parentheses must stay: without them, the
    /// alternatives would split the whole pattern around them. One character of a doubled word is
    /// enough, so "哥哥" matches through its first "哥". Patterns that insert this are interpolated
    /// strings, in which a quantifier needs double braces, as in .{{0,6}}. A word added here
    /// affects each of them: "我朋友也来了" gets the answer about playing together, a friend's illness
    /// counts as bad news, and "今天是我朋友生日" is kept away from the entry that congratulates the
    /// player.
    /// </summary>
    private const string FriendsAndFamily = "(朋友|同学|闺蜜|[哥姐弟妹]|老公|老婆|对象)";

    /// <summary>Phrases that players use, with residents' answers. The first phrase that matches a message is used.</summary>
    private static readonly Phrase[] All =
    [
        // Bad news comes first, so that residents react to it before anything else in the message.
        ForAnyMessage("不想(活|醒)|自杀|自残|轻生|割腕|跳楼(?!机)|[想要](消失|解脱)|活着.{0,3}(累|没意[思义])|(^|\\W|我.{0,3})想死\\W*$",
            "{0}，别一个人扛着，我陪着你。现在就告诉一个你信得过的人，好吗？也可以打12356，那里有人好好听你说。"),
        ForStatement("(不想|算了.{0,2}不)(说|聊)|别(问|安慰)|静静|静一静|一个人(待|坐|静)", "好，不着急。想说话了，我一直都在。"),
        ForStatement("不(难过|难受|伤心|生气|怕|疼|哭)了|没事了|^我没事|(好|舒服|轻松|开心)(多|一?点|些)[了啦]|病好了|出院|手术.{0,3}(成功|顺利)", "太好了！听到这个我就放心了～"),
        ForBadNews("失恋|分手|离婚|吵.{0,2}架|甩了|劈腿|出轨|被绿|不[理回]我|骗了我|不(爱|要|喜欢)我|拒绝了?我|说分就分|就剩我|排挤|不(叫|带|喊)我|前[男女]友|新欢"
                + "|忘了.{0,4}(生日|纪念日)|去世|过世|我(的|家|养).{0,6}死了|失业|裁[员了]|([爷奶姥]|外[公婆]|[猫狗]).{0,6}(走|死|没|丢|不在|不见)了(\\W|$|.{1,3}[天月年])",
            "抱抱{0}。想哭就哭，我陪着你。", "心里难受就说出来，{0}，我一直在这儿。", "抱抱。慢慢说，{0}，我听着。"),
        ForBadNews($"住院|手术|医生说.{{0,4}}不|([爸妈爷奶姥]|外[公婆]|孩子|{FriendsAndFamily}).{{0,6}}(病|发烧|不舒服)", "一定会好起来的，{0}，我陪着你。",
            "别太担心，会顺顺利利的。{0}也要好好吃饭。"),
        ForBadNews("心情.{0,3}[不差糟]|难过|难受|不开心|伤心|想哭|在哭|(?<!笑)哭了|孤[单独立]|^(只有)?我?一个人\\W*$"
                + "|没有?朋友|没有?人.{0,2}(喜欢|理|懂|爱|要|在乎|关心|记得)(我|\\W*$)|笑话我|欺负我|催我|比我(厉害|好|强)|(我|自己).{0,5}(没用|失败|差劲|做不好|没出息|努力了)"
                + "|emo|破防|崩溃|撑不住|受不了|不下去了|垮了|^5{3,}|qaq|呜呜|😭|^[唉哎]+\\W*$|安慰|压力|(?<!还会?)委屈|想家|想我.{0,2}[爸妈爷奶姥]|辞职|痛苦|噩梦"
                + "|被.{0,5}[骂批]|骂了?我|后悔|没有?意义|活着.{0,2}为|最后一面|一个人过",
            "抱抱{0}，我陪着你。", "有我在呢，{0}。想说什么都行。", "{0}，先坐下来歇一会儿，我陪你。"),
        ForBadNews("考砸|没考好|被刷|没过\\W*$|没戏|挂科|倒霉|丢死?人|倒数第|遇到骗子|被[盗偷]", "没关系，今天不顺，明天再来。", "抱抱{0}，谁都有这样的一天。"),

        // Messages about the player's friends and family.
        ForAnyMessage("(找不到|看见|看到)我.{0,2}(朋友|孙[子女])|我的?(朋友|孙[子女]).{0,3}(呢|哪|不见)", "点右上角的“🔍 找人”，再点TA旁边的“跟随”，就能走到TA身边！"),
        ForStatement($"^((这|[她他])是我|我有).{{0,2}}{FriendsAndFamily}了?\\W*$|我{FriendsAndFamily}[^不没]*(也|来|一起)[^不没]*$", "真好！有人一起玩最开心了～"),

        // Greetings and goodbyes.
        ForAnyMessage("晚安|好梦|(我|先|去|要|得)睡(觉|了|啦)|^睡[觉了啦](?!吗|没)|^wanan", "晚安，{0}，做个好梦！", "{0}晚安，明天见～"),
        ForStatement("^我去(?!吃|洗|上|写).{2,8}了|我去(试试|看看|转转)", "去吧，玩得开心！"),
        ForStatement("^等等|等我|慢点|走.{0,3}快|跟不上", "不着急，我等你～"),
        ForOwnNews("(马上|一?会儿?)(回来|来)|先去忙|^在忙|挂机|吃饭去|^上课[了啦]|^上课\\W*$|我去?(吃个?饭|洗澡|上.{0,2}厕所|写作业|接.{0,3}电话|[拿取倒开].{1,4}$)"
                + "|(去|要|在)(写作业|上课)|[叫喊]我(吃饭|回|[了啦]?\\W*$)|(老师|老板|我[爸妈])来了|回家吃饭"
                + "|不让我玩",
            "去吧去吧，我等你回来！", "好，忙完了再来找我～"),
        ForOwnNews("^(下了|溜了|先?撤了|真?走[了啦])|我[先要得该真]*(下|走|撤|回去?|溜)[了啦]|先(走|下|撤|溜|不说|不聊)|不[说聊]了|要(走|回去|回家|下线)了|回家了|下线|再见|拜拜|[，, ]拜$|^拜$|bye"
                + "|^88+6?\\W*$|回见|(明天|下次|回头|待会儿?|晚[点上]|[等一]会儿?)(再?见|再?聊|再玩|还?来)",
            "拜拜，{0}，下次再来玩！", "好，{0}慢走，我在乐园等你～"),
        ForQuestion("位子?有人|坐.{0,5}(行|可以)吗|能坐.{0,4}(这|边)", "坐呀坐呀，正好聊聊天！"),
        ForAnyMessage(
            "有没有人\\W*$|有人(在)?(吗|么|嘛)|^.{0,3}(在|来了)(吗|嘛|不在|么)[呀啊]?\\W*$|^zaima|怎么.{0,2}没人|^你+[呀啊]?\\W*$|^(哥哥?|姐姐?|弟弟|妹妹|叔叔|阿姨|gg|mm|dd)\\W*$|^[？?!！.。…\\s]+$",
            "在呢，{0}！", "我在呀，{0}，你说～"),
        ForAnyMessage("又见面|好巧|^是你|又是你|找了你", profile => [profile.Hello]),
        ForStatement("^[我又]?(回来|上线)[了啦]|我.{0,2}(回来|上线)[了啦]?\\W*$", "欢迎回来，{0}！", "{0}，你来啦！"),
        ForStatement(
            "[你您]好([呀啊哇]|\\W|$)|(大家|各位|[哥姐叔姨爷公婆])好|^(嗨|哈喽|哈啰|hi|hello|ni ?hao)|^[早中晚下午]+[上午]?[好安]|^早+[呀啊]?(\\W|$)|好久(不见|没)|我来[了啦]|👋",
            profile => [profile.Hello]),
        ForAnyMessage("(?<!生日)快乐(?!吗)|(新年|[日春]节?|过年)好|过节|拜年|跨年|平安夜|倒数(?!第)|新的一年|最后一天", "同乐同乐！{0}也要天天开心！", "谢谢{0}，祝你事事顺心！"),
        ForStatement("^(祝你|愿你)", "谢谢{0}，你也要天天开心！"),
        ForAnyMessage("你.{0,6}生日", "我的生日呀，就是来乐园的那一天！"),
        ForStatement($"^(?!.*({FriendsAndFamily}|[爸妈爷奶他她])).*生日|🎂", "生日快乐，{0}！🎂", "祝{0}生日快乐，天天开心！"),

        // Questions and remarks about the resident.
        ForAnyMessage("是(不是)?(真人|机器人|AI|NPC|电脑|程序)|你.{0,2}是(不是)?人[吗啊呀]?\\W*$|人机|机械", "我是住在乐园里的居民呀，天天都在！"),
        ForAnyMessage("你.{0,4}([男女]的|[男女]生)", profile => [profile.Sex == UserSex.UsFemale ? "我是女生呀！" : "我是男生呀！"]),
        ForAnyMessage("你(叫|是)(谁|什么|哪位)|你谁[呀啊]?\\W*$|你的?名字|你是[干做]|你觉得你|您?贵姓|怎么称呼|介绍.{0,3}自己|自我介绍|认识一下", profile => [profile.About]),
        ForQuestion("多大[了啦]|你.{0,3}(几岁|多大)|谁大", "乐园有多老，我就有多老～", "嘿嘿，这是秘密！"),
        ForQuestion("你.{0,4}(爸|妈|父母|兄弟|姐妹|家人)", "乐园里的大家就是我的家人呀～"),
        ForQuestion("你.{0,2}(住|家)|哪[里儿]人", "我就住在乐园里呀，随时来找我！"),
        ForQuestion("知道我是谁|猜.{0,3}我是谁|记得(我|吗|不)|忘[了记]我|我(叫|是)(谁|什么)|认识我", "你是{0}呀，我记得清清楚楚！"),
        ForQuestion("记得", "当然，我记得清清楚楚！"),
        ForQuestion("我.{0,8}(好看|漂亮|可爱|帅|美|[相般]?配|搭|合适)(吗|不)|好不好看|^[^你他她]{0,4}(好看|漂亮)[吗不]", "当然好看！", "好看！{0}穿什么都好看～"),
        ForQuestion("(真的|很).{0,2}(丑|胖|笨|难看)吗|我.{0,6}[说做]错", "才没有呢，{0}最棒了！"),
        ForAnyMessage("我[^你他她]{0,5}(笨|丑|傻|胖|太菜|好菜)|我.{0,2}很菜", "才没有呢，{0}最棒了！"),
        ForQuestion("觉得我(?!.*怎么办)|我怎么样", "你呀，一来我就开心！", "{0}当然是很好很好的朋友！"),
        ForAnyMessage("^(?!.*怎么).*(决斗|单挑|打架|揍|(我|来|^|子)(打|敲)你|pk)", "来就来！点一下我，再点“⚔️ 决斗”，我奉陪！"),
        ForStatement("我是你[爸爹爷]|叫[爸爹爷]", "想得美～"),
        ForAnyMessage("(谁|别|为什么|干嘛).{0,3}(打|敲|锤)|吃我|看招", "闹着玩的，充气大锤打人不疼～"),
        ForAnyMessage("没事吧", "没事没事，谢谢{0}关心～"),
        ForQuestion("吃醋|[和跟](别人|别的).{0,6}生气", "有一点点酸…不过{0}开心就好～"),
        ForStatement("别.{0,2}(生气|哭|难过|伤心|气了)|^你.{0,2}(生气|难过|哭)[了啦]", "好啦好啦，我没事～"),
        ForStatement("^(刚[才刚])?我?是?[逗骗]你|开玩笑", "好呀，原来你逗我！"),
        ForQuestion("你.{0,6}(开心|难过|生气|怎么了|还好|哭|累|无聊|饿|困|孤单|冷|热)|怎么不开心|^怎么(了|啦)|^(?<how>[累饿困冷热疼])不\\k<how>", "我好着呢，看到你就更好了！",
            "没事没事，谢谢{0}关心～"),
        ForQuestion("^你好吗|(最近|今天|过得).{0,4}(怎么样|好吗|好不好)", "挺好的！有朋友来，每天都是好日子～", "挺好的，看到{0}就更好了！"),
        ForQuestion("(?<!热)狗.{0,6}[吃喂]|喂.{0,3}狗", "宠物之家里有小狗的饭盆，点一下就装满啦！"),
        ForQuestion("吃过?.{0,2}饭?了?(吗|没)|没.{0,3}吃饭|吃的?点?什么|好吃的", "爆米花配汽水，绝了！", "我刚吃了一个饭团，还想再来一个～"),
        ForQuestion("你.{0,3}(怕|敢)", "有一点点怕，不过有你在就不怕了！"),
        ForQuestion("(^|你.{0,2})会.{0,2}(?!下[班线])[下打玩唱跳开做画写说].{0,5}吗|会不会\\w?[啊呀]?\\W*$", "会一点点！一起玩几次就熟了～"),
        ForQuestion("你.{0,2}[坐玩骑]过", "坐过好多次啦，每次都喊得很大声～"),
        ForQuestion("你.{0,2}[去来看]过", "我没出过乐园，你讲给我听听～"),
        ForQuestion("^睡了[吗没]|你.{0,6}(睡|来吗|时候(走|回来|来))|有空[吗没不]", "我天天都在乐园，你来就能找到我！"),
        ForQuestion("昨天你|你昨天", "也在乐园里逛呀，差一点就碰上啦～"),
        ForQuestion("你会(不会)?(死|老|走|离开|消失|变心|忘|下[班线])", "不会呀，我一直都在乐园里！"),
        ForQuestion("(一直|永远).*[吗不]", "会呀，我一直都在乐园里！"),
        ForQuestion("你(要)?去哪|跟着我", "哪儿热闹去哪儿，你走我就跟着你走～"),
        ForAnyMessage("微信|[vw]x|QQ|[给留打]电话|电话号|手机号|视频|王者|发张照片", "我只在乐园里玩，写信给我就行，点右上角的“💌”！"),
        ForQuestion("(讨厌|喜欢|爱)谁|最好的朋友|谁最好|[和跟]谁好", "乐园里的大家都是我的好朋友，{0}也是！"),
        ForQuestion("(礼物|花).{0,4}(喜欢|收到)|喜欢.{0,8}(礼物|花)|收到.{0,2}吗", "收到啦，好喜欢！谢谢{0}～"),
        ForQuestion("^[^我他她]{0,6}(喜欢|讨厌|烦|嫌)我(?!.*怎么办)", "喜欢呀，{0}一来我就开心！"),
        ForQuestion("喜欢(?!什么|吃什么|玩什么).{1,8}(吗|不)", "喜欢呀，最喜欢和{0}一起～"),
        ForQuestion("喜欢.{0,2}什么[呀呢啊]?\\W*$|爱好|你.{0,2}爱玩|(^|你)平时", profile => [profile.Likes]),
        ForQuestion("许了?什么|你的?愿望", "说出来就不灵啦～"),
        ForQuestion("愿望.{0,3}实现|灵不灵|灵吗", "会的会的，许愿树最灵了！"),
        ForQuestion("你.{0,4}金币", "都换成爆米花啦，嘿嘿～"),
        ForQuestion("你.{0,3}有.{0,3}狗", "还没有呢，看见小狗就走不动路～"),
        ForQuestion("^你?怎么还?[不没](来|走|动|跟)", "刚才走神了，对不起嘛！说一声“走吧”，我就跟上。"),
        ForAnyMessage("(你.{0,4}|别)不(理|回|说话)我?|不想理我|^快?回我|理理我", "我在呢！刚才走神了，对不起嘛～"),
        ForQuestion("给我写信", "想你了就写呀～"),
        ForQuestion("[看听]([得不能])?[到见]我?(吗|\\W*$)", "看得到你呀！说话我这边太吵，打字给我最清楚～"),

        // Suggestions for what to do next, and short questions.
        ForQuestion("^(那|我们|你|接下来|下一个|等会儿?|待会儿?|下来以后)*(想|要)?(去|玩)(点|个)?(哪|什么)[里儿玩呀呢啊好]*\\W*$", "去湖边转转吧！说一声“走吧”，我就跟上。",
            "想刺激就去跳楼机，想慢慢来就去湖边。说一声“走吧”，我陪你！"),
        ForStatement("^(随便|都行|都可以|听你的|你来?[定选挑])|^.{0,2}换一?个(玩|地方|项目|游戏|别的|吧|\\W*$)|玩点?别的", "那就去湖边转转吧！说一声“走吧”，我就跟上。"),
        ForQuestion("(^(好玩|开心|刺激|好看|喜欢|可以|好|行)|[就也](行|可以))吗\\W*$|^你?(能不?能?|可不?可?以|愿意).{0,4}我|我(可以|能不?能?).{0,6}你.*吗|^([^我]*我[^你]*你.*)?好不好\\W*$",
            "当然啦！"),
        ForAnyMessage("^(真的|是|真)(吗|假的|？|\\?)|^真的\\W*$|不信|尊嘟|骗人是", "真的呀，骗你是小狗！"),
        ForQuestion("^(?!.*(怎么|哪|什么|谁|朋友|同学)).*(明[天晚早]|后天|周末|下次|改天).{0,8}(一起|陪我|[和跟]我)", "好呀！你来了就叫我一声，我陪你去～"),
        ForStatement("来找你|不见不散|一言为定|说好了|下次.{0,2}一起", "好呀，一言为定！"),
        ForQuestion("谁.{0,2}(厉害|强)", "当然是{0}厉害！"),
        ForStatement("^(这次|那|换)*我先\\W*$|我让你先", "好，你先来！"),
        ForStatement("^你先([来上下出玩吧]|\\W*$)", "好，那我先来！"),
        ForQuestion("总是输|又输|才能赢|怎么赢", "多玩几局就会了！说一声“来一局”，我陪你练～"),
        ForAnyMessage("^(那|你觉得|我|该|要|不知道|真的)*怎么办|帮我想.{0,2}办法|不知道.{0,3}怎么.{0,5}(说([^话]|$)|开口)", "别急，慢慢说给我听。"),
        ForQuestion("^为什么[呀啊呢]?\\W*$", "嗯…我也说不清，就是这样呀～"),
        ForQuestion("^(然后|后来)呢", "后来呀，大家一起去吃爆米花啦～"),
        ForQuestion("^你(说|觉得)呢", "听你的！你说好就好～"),
        ForStatement("^你.{0,3}不懂", "我可能不懂，可是我想听你说。"),
        ForAnyMessage("再说一遍|你?在?说什么|^(我|还是)?(没|[听看]不)懂|^什么(意思)?\\W*$|^[啊嗯哦咦]+[？?]", "怪我没说清楚～想找什么、想玩什么，直接问我就行！"),
        ForStatement("秘密", "嘘…我谁也不说！"),
        ForAnyMessage("^你知道吗|^我?跟你说(?![完话])|^听我说|(?<!不)告诉你", "我听着呢，快说快说！"),
        ForAnyMessage("^你?猜(?!错|拳)", "猜不到，快告诉我嘛～"),

        // Things that don't exist in the park, or that residents don't know.
        ForQuestion("几[圈趟]", "光顾着看风景，没数～"),
        ForQuestion("关门", "这里从来不关门，什么时候来都行！"),
        ForQuestion("几点(?!开)|几号|星期几|周几", "我从来不看表，看看屏幕的角落吧～"),
        ForQuestion("还不动|不开\\W*$|停了|(?<!了)多久|几点开|到.{0,3}了[吗没]", "别急，再等一小会儿就好～"),
        ForAnyMessage("(小|养|有|只)猫", "这里只有小狗，猫咪都在自己家睡觉呢～"),
        ForAnyMessage("过山车|鬼屋|碰碰车", "这里还没有呢，想刺激一点就去跳楼机，一下子就到底！"),
        ForAnyMessage("(其他|别的)人呢|大家(呢|都?去哪|在哪)", "都在乐园里逛着呢，走两步就碰上啦～"),
        ForStatement("人.{0,2}少|冷清", "人少才好，坐什么都不用排队～"),
        ForStatement("人.{0,2}多", "人多才热闹！"),
        ForQuestion("厕所", "这里没有哦，你快去吧，我等你回来！"),
        ForAnyMessage("游泳", "这个乐园里没有哦，想玩水就去码头开船吧！"),
        ForQuestion("谁做的|^这个?游戏叫什么|bgm|什么地方|这(里|儿)?是哪", "这里是星屿游苑呀！"),
        ForAnyMessage("(给|借|送)我.{0,3}(金币|钱)|红包", "我的都换成爆米花啦！点左上角金币旁边的“＋”就有～"),
        ForAnyMessage("送我.{0,3}(礼|花)", "先送你一个大大的笑脸！😊"),

        // Players' remarks about themselves and their day.
        ForStatement("(?<!没有?|不|想(?!到).{0,3})(结|订)婚.{0,4}(了|\\W*$)|怀孕|录取|考上|升职|加薪|[发涨]工资|新家|中奖|上岸|[试级].{0,2}过了|找到.{0,2}工作|脱单了",
            "恭喜恭喜！真替{0}高兴～"),
        ForAnyMessage("表白|告白|喜欢上|被拒绝", "喜欢就勇敢一点，我给{0}打气！"),
        ForOwnNews("失眠|睡不(着|好)", "闭上眼睛，跟我一起数天鹅：一只，两只…", "睡不着就跟我说说话，说着说着就困了。"),
        ForStatement("你.{0,3}赢|算你厉害|[打玩比下]不过你", "嘿嘿，运气好！再来一局？", "承让承让～"),
        ForStatement("你.{0,3}输|不服|报仇|^菜就|[跑打玩比]不过我", "那可不一定，再来比比！"),
        ForOwnNews("输.?了|输给|差一?点|下错|点错|手[滑抖][了啦]|崩了|没赢|没抢到|还是没|钓不到|什么也没|可惜", "没关系，下一把准能赢回来！", "输赢不要紧，好玩就行！我给你加油～"),
        ForOwnNews("[赢升][了你]|赢啦|(?<!倒数)第一(?!次)|通关|到手|[抢拿钓考跳抽]到|打开.{0,3}宝箱|集齐|盖了|满分|摘了|表扬|夸[了我]|等奖|[得获]奖", "哇，太厉害了！{0}好棒！",
            "恭喜恭喜！这可不是谁都做得到的！"),
        ForStatement("[给送]了?你.{0,3}(礼|花|东西|个|一|带|买)", "哇，谢谢{0}，我太喜欢了！", "谢谢{0}！我会好好收着的～"),
        ForStatement("(新|换了).{0,3}(发型|衣服|形象|造型)|剪了头", "一定很好看！下次见面让我好好看看～"),
        ForStatement("无聊|没意思|没劲|不好玩", "那我陪你玩！说一声“走吧”，我就跟上。"),
        ForAnyMessage("给我加油", "{0}加油！我喊得最响！"),
        ForOwnNews("[好太]难(?![吃喝看听闻受过])|失败|[学听]不[会懂]", "别急，慢慢来，{0}一定行！"),
        ForStatement("(刚才|刚刚|那[局把盘]).*(紧张|刺激|险)", "是吧！我也这么觉得～"),
        ForOwnNews("(面试|考|写|做|忙)完", "辛苦啦，接下来就好好玩吧～"),
        ForOwnNews("紧张|[高中补]考|考[试研]|面试|祝福?我(?!们)", "别紧张，{0}一定行！", "深呼吸，{0}，你准备得够好啦！"),
        ForStatement("(它|狗).{0,6}(病|不舒服|不吃)", "别担心，多陪陪它，会好起来的～"),
        ForOwnNews("感冒|生病|发烧|不舒服|[头肚牙]子?疼|咳嗽", "多喝热水，好好休息，身体要紧！"),
        ForOwnNews("累|走不动|[手脚腿].{0,2}麻|困(了|死)|好困|作业|酸|^好?疼|(?<!不用)[上下][班学]|放学|头?晕|想吐|(?<!不)加班|周一", "辛苦啦，{0}，先坐下来歇一会儿～", "累了就慢慢逛，不着急。"),
        ForStatement("[烦气]死|好烦|生气|气人|^哄|惹我", "不气不气，给你顺顺毛～", "深呼吸，{0}。气完了我们去玩。"),
        ForOwnNews("^我?不敢|恐高|可怕|害怕|怕黑|吓死|好怕|我怕|有点怕|腿.{0,2}软|手.{0,2}抖(?![了啦])|打雷", "别怕，有我在呢！"),
        ForStatement("^(画面|游戏)?[好太]?卡(了|死|啊|\\W*$)|掉线|黑屏|网不好|bug(?!.*动不了)|没电|坏了", "歇一会儿再试试，我在这儿等你。"),
        ForOwnNews("饿|吃饱|减肥|吃(了|过)|吃完|想吃|没吃|在吃|请客|请我", "说到吃的，爆米花配汽水，绝了。", "吃饱了才有力气玩！"),
        ForStatement("下雨|下雪|大.{0,2}雨", "记得带伞，别淋着！"),
        ForStatement("好热(?!闹)|热死", "找个树荫歇一会儿，别晒着！"),
        ForStatement("[好太]冷(?!漠|淡|清)|降温", "多穿一件，别着凉！"),
        ForAnyMessage("天气|太阳", "今天这天气，就该在外面玩一整天。", "抬头看看，云走得很慢。"),
        ForStatement("(?<!想.*)(养|家|只).{0,3}狗|狗狗", "狗狗最好了！多陪它玩玩，它什么都听你的～"),
        ForAnyMessage("狗.{0,6}名字", "圆滚滚的就叫汤圆，跑得快的就叫闪电！"),
        ForStatement("^(我(是|叫|今年|\\d)|叫我)(?!新|第|.*的\\W*$)", "记住啦，很高兴认识你！"),

        // Thanks, apologies, compliments, insults and other remarks to the resident.
        ForStatement("有你.{0,3}真?好|[还幸]好有你|谢谢你陪|[和跟]你.{0,5}(开心|舒服|放松)", "跟{0}在一起，我也好开心！"),
        ForStatement("谢谢|感谢|多谢|谢[啦了]|thx|thank", "不用客气！", "跟我还说什么谢谢呀，{0}。", "能帮上忙就好～"),
        ForStatement("对不起|抱歉|不好意思|原谅|不小心", "没关系呀，{0}！", "哎呀，我早就忘啦～"),
        ForStatement("你.{0,6}(帅|美|可爱|厉害|棒|好看|漂亮|聪明|强|逗|搞笑|会说话|有意思|好听)|你.{0,5}[真太最么]好\\W*$|[长穿]得(?!.*丑)|脸红"
                + "|[唱跳打玩]得[真太很]?[好棒]\\W*$|^[好太真最]?(可爱|帅|强|厉害|棒|牛|nb|niubi|6+|tql|yyds|👍)",
            "嘿嘿，{0}才是呢！", "哎呀，说得我都不好意思了～"),
        ForStatement("[烦吵]死|走开|闭嘴|安静|滚|别[烦理]我|去你的", "好嘛，那我小声一点…"),
        ForStatement("你.{0,3}(笨|烦|坏|丑|傻|菜|胖|无趣)|[笨坏]蛋|傻子|^你.{0,2}猪|有病|小气|抠门|^大?骗[子人](?!是)|你.{0,3}(?<!别)骗|讨厌(你|啦?\\W*$)|^哼|^菜",
            "呜…是我哪里不好吗？{0}别生气嘛。", "呜…这么说，我可要难过了。"),
        ForStatement(InvitationPhrases.SendAway, "好嘛，那你先逛，我不跟啦～"),
        ForStatement("^我?(不|不要|不行|不好|不去|不想[去坐玩].*|不[玩坐来]了|下次(吧|一定)|你?(先|自己)去吧?)\\W*$", "好呀，那下次再一起玩！"),
        ForStatement("你?别走", "不走不走，我陪着你～"),
        ForStatement("轮到你|该你|^快[下出打]", "来了来了，让我想想…"),
        ForStatement("[帮给]我拍|给你拍|重拍|拍[一个张]|拍好看|合.?影|看镜头|^茄子", "三、二、一，茄子！"),
        ForStatement("怪(你|我)", "不怪不怪，下一把我们一起赢回来！"),
        ForAnyMessage("[就只]会[说哄]|老说|一样的话|换句话", "哈哈，被你发现了！我词儿不多，可是句句真心～"),
        ForStatement("(?<!下)不[玩来]了|卸载|垃圾|舍不得|最后一次", "别呀，{0}不在，乐园都安静了…"),
        ForStatement("^快点|你.{0,6}慢", "来啦来啦！"),
        ForStatement("击掌", "啪！击掌！"),
        ForStatement("拉[钩勾]|一百年", "拉钩上吊，一百年不许变！"),
        ForStatement("^(你|快|再)?[推拉扶](着|一下)?我", "好嘞，抓稳啦！"),
        ForAnyMessage("牵(手|我|着)", "牵好啦，别走散～"),
        ForAnyMessage("抱|贴贴|背我|mua|❤|😘|🥺", "抱抱！", "抱抱{0}，暖暖的～"),
        ForAnyMessage("(?<!会)聊(聊|会儿?)?天(?!框|室)|说说话", "好呀，我听着呢，你先说！"),
        ForAnyMessage("故事", "从前有匹木马，绕着圈跑了一辈子，后来发现最好的风景就在原地。讲完啦！"),
        ForAnyMessage("(?<!闹)笑话(?!我)|^再[讲来]一?个", "我在减肥，今天只吃了五顿。好了，我讲完了！", "小火车为什么不迷路？因为它只认识一条路！", "昨天钓上来一只靴子，我问它：你的另一半呢？"),
        ForStatement("不好笑|好冷的", "好嘛，我再去练练，下次一定逗笑你！"),
        ForStatement("我.{0,4}唱", "好呀好呀，我听着呢！"),
        ForStatement("[跳唱背念](个|首|支|一|两).{0,4}$|再来一?[首支]|唱歌给", "我一开口连天鹅都游走了，还是看你的吧～"),
        ForStatement("^猜拳|^(我出)?(石头|剪刀|布)\\W*$", "我出石头！", "我出剪刀！", "我出布！"),
        ForStatement("^(你?快|你)看(?!着?我|起来|上去)", "哇，我看到啦！"),
        ForStatement("^你.{0,3}忘了", "怪我怪我，这次一定记牢！"),
        ForStatement("看到你了", "嘿嘿，被你发现啦！"),
        ForStatement("信.{0,2}收到|收到.{0,4}信|写的信", "你喜欢就好，我再接着写！"),
        ForAnyMessage("帮(帮|我)(?!问|想|看)|救救", "当然！想找什么、想玩什么，直接问我就行。"),
        ForStatement("^嘘|别(出声|说话)", "嘘…我不出声。"),
        ForAnyMessage("(谁|哪个).{0,2}(是鬼|抓人)|鬼在哪|^快跑|有鬼", "嘘…先躲好，别回头！"),
        ForStatement("摆烂|躺平|不想努力|打工[人魂]|内卷", "那就先躺平一会儿，乐园里没人催你～"),
        ForAnyMessage("离谱|无语|会谢|栓Q|服了|谁懂|麻了|下头", "哈哈，怎么啦？快说来听听！"),
        ForStatement("社恐|i人|不敢说话", "没关系，不说话也行，我陪着你～"),
        ForStatement("自己(逛|玩|看)|我先逛|随便(看|逛)", "好呀，你慢慢逛，有事喊我～"),
        ForStatement("加油|辛苦|保重|注意身体|热水|早点", "谢谢{0}，你也是！"),

        // Comments on something that has just happened, and short reactions.
        ForStatement("(?<!不)[真太好很超](好?玩|刺激|过瘾|开心|美|漂亮|可爱|高兴|棒|舒服|热闹|高|好听|好[了啦])|好耶|放假|开心|浪漫|^哇|^耶|(?<!拒)绝了|不错|芜湖|起飞|裤辣|awsl|^冲"
                + "|好[玩听香](?!的)|周[五末](了|啦|\\W*$)|下课",
            "是吧！我也这么觉得～", "看你这么开心，我也开心！"),
        ForStatement("(刚|昨天|今天).{0,4}([坐玩骑看][了完过]|去[了过]\\w)", "真好！下次也叫上我呀～", "听着就有意思，下次带上我！"),
        ForStatement("哈哈|嘿嘿|嘻嘻|略略|🤣|呵呵|hhh|^2?3{3}|笑死|笑一个|xswl|😂|😊|🎉|绝绝子", "哈哈哈，看你这么开心我也开心！", "笑得我也忍不住了，哈哈～"),
        ForStatement("^(卧槽|我靠|wc\\W*$|我去\\W*$|天[哪啊]|完[了蛋]|哎?呀?妈呀)|救命", "别慌别慌，有我在呢！"),
        ForStatement("^([哦噢喔嗯恩啊呃额要]|好[的滴哒呀啊吧嘞了]*|行[吧啊]?|可以[啊呀]?|对[啊呀吧]?|是[啊呀]|有啊|没事|没关系|没问题|没什么|成交|当然|必须的?|明白[了啦]?|没怎么|知道[了啦]|收到|懂了"
                + "|原来如此|确实|有道理|同意|我也是|你也是|haode|hao|ok+(ay)?|得[嘞咧了]|嗯呢|[中成妥1])+\\W*$",
            "嗯嗯！", "好嘞～"),
    ];

    /// <summary>General answers for messages that match none of the phrases above.</summary>
    private static readonly Phrase[] GeneralPhrases =
    [
        ForQuestion("怎么办", "别急，慢慢来，总会有办法的～"),
        ForQuestion("还是", "都好，听你的～"),
        ForQuestion("^(?!你(?!说)).*[我他她友].*([是会要能]不[是会要能]|该不该|值不值)", "别想太多，顺其自然就好～"),
        ForQuestion("我.{0,4}(能|可以).*吗|^你?(能|可以)?([给借帮陪]|教教?)我", "当然啦！"),
        ForQuestion("^那?[你您](?!们|知道|猜|说)", "你猜！你呢？", "先不告诉你，你呢？"),
        ForQuestion("", "这可把我问住了…", "嗯…这个我答不上来。"),
        ForStatement("^(?!.*[不没是会了]|就|那就).*(?<!的)吧\\W*$|^[你快再发拿递还]*([给借帮陪]|教教?)我", "好呀！", "好呀，听你的～"),
        ForStatement("^[^不没]*吧\\W*$", "说不定呢～"),
        ForStatement("^你[^别不没走]*$", "嘿嘿～"),
        ForStatement("", "嗯，我听着呢。", "这样呀…", "我在听呢。"),
    ];

    /// <summary>
    /// Runs each pattern of the specific list once, without needing a message. Touching All also
    /// makes the runtime build the lists if nothing has used them yet, so that the work of the
    /// factory methods is done here and not during a player's first chat. Find hands its patterns
    /// to TextFilter by itself, so it doesn't depend on this method having run, and a second call
    /// changes no entry.
    /// </summary>
    public static void CompilePatterns()
    {
        // The result is ignored, because only the handling of the pattern matters here and not
        // whether it fits. The call goes through the same method with the same string as a real
        // search does. IsQuestion isn't looked at, so entries for questions and for statements are
        // both covered.
        foreach (var phrase in All) TextFilter.Matches("", phrase.Pattern);
    }

    /// <summary>
    /// There are only two kinds of message: whatever Question doesn't match is a statement,
    /// including an empty text. A question mark is enough but not needed. "去不去" is a question
    /// because the character before "不" is repeated after it, while "什么都行" is a statement because
    /// "都" follows "什么". A change to Question moves messages between the entries of ForQuestion and
    /// ForStatement in both lists, so an answer can change although its own entry was left alone.
    /// </summary>
    public static bool IsQuestion(string text) => TextFilter.Matches(text, Question);

    /// <summary>Returns possible answers to a message, or null if no phrase matches it.</summary>
    public static string[]? Find(string text, ResidentProfile profile) => Find(All, text)?.Answers(profile);

    /// <summary>Returns general answers to a message that a resident doesn't understand.</summary>
    public static string[] FindGeneralAnswers(string text, ResidentProfile profile) => Find(GeneralPhrases, text)!.Answers(profile);

    /// <summary>
    /// The order of the list decides, so a narrow entry must stand before a broader one. "记得我吗"
    /// fits both the entry with "记得(我|吗|不)" and the plain "记得" after it. If they changed places,
    /// the resident would no longer answer with the player's name. Returns null if nothing fits.
    /// Find passes that on, but FindGeneralAnswers uses the result without a check, so
    /// GeneralPhrases must keep an entry that accepts whatever question arrives, and another for
    /// statements. Both belong at the end of their kind, since entries of the same kind after them
    /// couldn't be reached.
    /// </summary>
    private static Phrase? Find(Phrase[] phrases, string text)
    {
        // Worked out once before the search, because it depends on the text alone and would be the
        // same for each entry. Inside the lambda, the long Question pattern would run again for
        // every entry that is tried.
        var asks = IsQuestion(text);
        // IsQuestion can be null, and null differs from both true and false, so entries for any
        // message pass. For "去不去", asks is true and !asks is false: an entry for questions passes
        // (true != false) and one for statements fails (false != false). The shorter "IsQuestion
        // == asks" isn't equivalent, because null equals neither value and the entries of
        // ForAnyMessage would drop out. The kind is compared first, so that patterns of the wrong
        // kind aren't run at all. Array.Find stops at the first hit.
        return Array.Find(phrases, phrase => phrase.IsQuestion != !asks && TextFilter.Matches(text, phrase.Pattern));
    }

    /// <summary>Creates a phrase that matches players' bad news.</summary>
    private static Phrase ForBadNews(string pattern, params string[] answers) =>
        ForAnyMessage($"^(?!你(?!说)|谁|怎么|为什么不|.*(怎么(?!办)|哪里|吗|迷路)).*(?<!不会?|别)({pattern})", answers);

    /// <summary>Creates a phrase that matches what players say about themselves, but not about others.</summary>
    private static Phrase ForOwnNews(string pattern, params string[] answers) =>
        ForStatement($"^(?![你他她]|[有别]人|大家|同学|室友|朋友).*({pattern})", answers);

    /// <summary>
    /// The answers are wrapped in a function that ignores the profile, so that fixed and personal
    /// answers have the same type in Phrase. It returns the same array each time, and callers must
    /// not change its elements, or later answers would change too. Give at least one answer: the
    /// compiler also accepts none, and Find would then return an empty array, which isn't the null
    /// that means "no match".
    /// </summary>
    private static Phrase ForQuestion(string pattern, params string[] answers) => new(true, pattern, _ => answers);

    /// <summary>
    /// For answers that depend on the resident. The compiler chooses this overload when a lambda is
    /// passed in place of strings. The function runs only after its entry has been found, with the
    /// profile of the resident who was spoken to, so "你喜欢什么" returns that resident's own Likes. It
    /// has to return the whole array, even for a single answer.
    /// </summary>
    private static Phrase ForQuestion(string pattern, Func<ResidentProfile, string[]> answers) => new(true, pattern, answers);

    /// <summary>
    /// ForOwnNews builds on this and puts a guard in front of the pattern: "我累了" passes, but "你累了"
    /// is rejected by its first character. The guard encloses the pattern in parentheses, so that
    /// it holds for all alternatives and not just the first. A ^ within such a pattern still works,
    /// because the .* before it can match nothing. Text that Question recognises doesn't get here,
    /// so these patterns needn't exclude "吗" or a question mark themselves.
    /// </summary>
    private static Phrase ForStatement(string pattern, params string[] answers) => new(false, pattern, _ => answers);

    /// <summary>
    /// Used for greetings, which each resident returns with the Hello of their own profile. "你好"
    /// comes here as a statement, while "你好吗" is a question because of "吗" and is left to an entry
    /// of ForQuestion further down.
    /// </summary>
    private static Phrase ForStatement(string pattern, Func<ResidentProfile, string[]> answers) => new(false, pattern, answers);

    /// <summary>
    /// Null stands for both kinds. The first entry of All needs this: a message about suicide must
    /// get its answer however it is worded, and before any other entry can take it. That entry
    /// leaves out "跳楼机", which is a ride. ForBadNews also builds on this, so "我失恋了怎么办" is comforted
    /// although it is a question. Its guard rejects "你失恋了吗", which is about the resident, and its
    /// lookbehind rejects "我不难过", where "不" stands right before the matched word.
    /// </summary>
    private static Phrase ForAnyMessage(string pattern, params string[] answers) => new(null, pattern, _ => answers);

    /// <summary>
    /// Used where the same request can come as a question or a statement and the answer comes from
    /// the profile. "你是女生" and "你是男的还是女的" both reach the entry that looks at Sex, which answers
    /// "女生" for UsFemale and "男生" for every other value.
    /// </summary>
    private static Phrase ForAnyMessage(string pattern, Func<ResidentProfile, string[]> answers) => new(null, pattern, answers);

    /// <summary>A pattern for players' messages, with residents' answers.</summary>
    /// <param name="IsQuestion">True if only questions match, false if only statements match, or null if both do.</param>
    /// <param name="Answers">Returns the possible answers of a resident. In them, {0} stands for the player's name.</param>
    private sealed record Phrase(bool? IsQuestion, string Pattern, Func<ResidentProfile, string[]> Answers);
}
