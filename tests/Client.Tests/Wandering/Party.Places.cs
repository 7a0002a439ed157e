using Client.Tests.Social;
using Server;

namespace Client.Tests.Wandering;

/// <summary>Takes all friends to the same place: to a contest in the woods, or to a ride in the park.</summary>
internal sealed partial class Party
{
    private const double LongestStep = 4;
    private const int Contests = 3;
    private const int LongestPhase = 180;
    private const int LongestQueue = 60;
    private const int LongestRide = 90;
    private const int Coins = 50_000;

    private static readonly string[] Entrances =
        ["ParkCarouselCollider", "ParkMegaDropCollider", "FerrisShweelCollider", "RomanticCarriage"];

    /// <summary>Parts of the messages that tell a player that a ride is full.</summary>
    private static readonly string[] Reasons = ["空位", "已满", "其他玩家"];

    private void SwitchScene(SceneType scene)
    {
        foreach (var friend in friends)
        {
            friend.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
            park.Run(random.NextDouble() * LongestStep);
        }
        // On a slow connection, a player still stands in the old scene for a moment.
        park.RunUntil(() => friends.TrueForAll(
            friend => friend.Self is not null && friend.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene));
    }

    private void PlayContests()
    {
        foreach (var pair in pairs)
            park.Server.Invoke(() => park.Server.Get<Relationships>().Strengthen(pair[0].Uid, pair[^1].Uid, Relationship.Invited));
        SwitchScene(SceneType.MainScene);
        for (var contest = 1; contest <= Contests && Await(ActivityState.Gaming); contest++)
        {
            foreach (var friend in friends.Where(friend => TeamOf(friend) == 0))
                faults.Add($"{NameOf(friend)} has no team in contest {contest}");
            foreach (var pair in pairs.Where(pair => TeamOf(pair[0]) != TeamOf(pair[^1])))
                faults.Add($"{NameOf(pair[0])} and {NameOf(pair[^1])} are torn in contest {contest}");
            Await(ActivityState.Show);
        }
        SwitchScene(SceneType.ParkScene);
    }

    private bool Await(ActivityState phase)
    {
        for (var second = 0; second < LongestPhase; second++)
        {
            if (friends.TrueForAll(friend => friend.Do(() => DataManager.Instance.activityState) == phase)) return true;
            // Only some of the friends answer in each second, because people take their time.
            foreach (var friend in friends.Where((_, place) => (place + second) % 5 == 0))
                if (friend.Do(() => friend.World.FindFirst<AppleContestInviteeItemController>()) is { } call) friend.Do(call.OnClickJoin);
            park.Run(1);
        }
        faults.Add($"it doesn't come to {phase}");
        return false;
    }

    /// <summary>Sends all friends to a ride at the same time. The two friends in each pair must ride together.</summary>
    private void Ride(string entrance)
    {
        var (rode, read, beside) = (new HashSet<ParkPlayer>(), new HashSet<ParkPlayer>(), new HashSet<ParkPlayer[]>());
        park.Lived += Read;
        foreach (var friend in friends)
        {
            Partners.Give(park, friend, Coins);
            friend.WalkInto(entrance);
        }
        // Wait until the friends in each pair are in the same voice channel. Then they can invite each other.
        park.Run(LongestStep * 2);
        for (var second = 0; second < LongestQueue; second++)
        {
            foreach (var pair in pairs)
            {
                foreach (var friend in pair.Where(friend => !rode.Contains(friend) && !read.Contains(friend))) GetOn(friend, pair);
                if (pair.All(IsRiding) && park.Server.Get<PlayerInteractions>().SharingActivityWith(Of(pair[0])).Contains(Of(pair[^1])))
                    beside.Add(pair);
            }
            park.Run(1);
            rode.UnionWith(friends.Where(IsRiding));
        }
        park.Lived -= Read;
        foreach (var friend in friends.Except(rode).Except(read)) faults.Add($"{NameOf(friend)} neither rides at {entrance} nor reads why");
        foreach (var pair in pairs.Where(pair => pair.Length > 1 && pair.All(rode.Contains)).Except(beside))
            faults.Add($"{NameOf(pair[0])} and {NameOf(pair[1])} ride apart at {entrance}");
        foreach (var friend in friends.Where(friend => MayPress(friend, "出发！"))) friend.Hand.Press(Key.Escape);
        // The carousel turns until its riders get off. All other rides end by themselves, some of them with a photo.
        if (entrance == Entrances[0]) friends.ForEach(friend => friend.Do(() => SceneParkController.SelfLeaveCarousel()));
        for (var second = 0; second < LongestRide && friends.Exists(IsRiding); second++) park.Run(1);
        park.Run(LongestStep);
        foreach (var friend in friends)
        {
            if (MayPress(friend, "好的")) friend.Press("好的");
            friend.Do(() => GameManager.Instance.SelfGetHomeImmediately());
            friend.Do(() => UIManager.Instance.ClearPopUpWindows());
        }
        park.Run(1);

        void Read() => read.UnionWith(friends.Where(
            friend => friend.Do(() => friend.World.FindFirst<HintText>()?.m_Text?.Value) is { } hint && Reasons.Any(hint.Contains)));
    }

    /// <summary>
    /// Makes a player's next step to get on a ride. If the ride allows it, the first player of a pair invites the other one.
    /// </summary>
    private static void GetOn(ParkPlayer friend, ParkPlayer[] pair)
    {
        if (friend.Window is UIFriendListController list)
        {
            var name = pair[^1].Do(() => DataManager.Instance.nickName);
            var item = friend.Do(() => list.Object.GetAllBelow<UIFriendItem>().Find(item => item.nameText.Value == name));
            // The other player is too far away to be invited, so move them closer.
            if (item is null)
            {
                pair[^1].Do(() => pair[^1].Self!.ForceSetPosition(friend.Self!.Transform.Position));
                return;
            }
            friend.Do(() => item.toggle.IsOn = true);
            friend.Do(list.OnClickEnsure);
            return;
        }
        string[] words = pair.Length == 1 ? ["单人出发", "出发！"] : friend == pair[0] ? ["邀请好友", "出发！"] : ["加入", "出发！"];
        var word = words.FirstOrDefault(word => MayPress(friend, word));
        if (word is not null) friend.Press(word);
        else if (friend != pair[0] && friend.Window is not (null or ParkFacilityInviteeController)) friend.Hand.Press(Key.Escape);
    }

    private static bool MayPress(ParkPlayer friend, string word) =>
        friend.Do(() => ButtonSearch.Find(friend.World, word) is { } button && ButtonSearch.WhyNot(button) is null);

    private bool IsRiding(ParkPlayer friend) => park.Server.Get<Facilities>().FindRide(Of(friend).Scene!, Of(friend)) is not null;

    private Server.Player Of(ParkPlayer friend) => park.Server.Find(friend.Uid)!;

    private static int TeamOf(ParkPlayer friend) => (int)friend.Do(() => DataManager.Instance.selfTeamID);
}
