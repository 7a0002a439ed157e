/*
 * Supplies the contest and ride steps that FindProblem shuffles among the places of a party. Each
 * step acts through the friends' clients, lets simulated time pass with park.Run, and then
 * compares what the clients show with what the server knows. Broken expectations are collected in
 * faults instead of thrown, so one run can report several. A contest step brings the friends back
 * to the park at its end, and a ride step clears their windows, because another place may follow.
 */
using Client.Tests.Social;
using Server;

namespace Client.Tests.Wandering;

/// <summary>Takes all friends to the same place: to a contest in the woods, or to a ride in the park.</summary>
internal sealed partial class Party
{
    /// <summary>
    /// Serves as the longest pause between two departures, and also sets the waits before boarding
    /// and after a ride, so changing it shifts all three.
    /// </summary>
    private const double MaxStepSeconds = 4;
    private const int ContestCount = 3;
    private const int MaxPhaseSeconds = 180;
    private const int MaxQueueSeconds = 60;
    private const int MaxRideSeconds = 90;
    private const int Coins = 50_000;

    /// <summary>
    /// The carousel must stay first, because RideInPairs compares with Entrances[0] to decide who
    /// has to be taken off. Each entry becomes a place of its own in FindProblem.
    /// </summary>
    private static readonly string[] Entrances =
        ["ParkCarouselCollider", "ParkMegaDropCollider", "FerrisShweelCollider", "RomanticCarriage"];

    /// <summary>Parts of the messages that tell a player that a ride is full.</summary>
    private static readonly string[] RideFullTexts = ["空位", "已满", "其他玩家"];

    /// <summary>
    /// Friends leave one after another with a random pause, so 30 friends need about a minute on
    /// average to set off. A friend has arrived only when their own figure exists and their client
    /// reports the wanted scene.
    /// </summary>
    private void TakeFriendsTo(SceneType scene)
    {
        foreach (var friend in friends)
        {
            friend.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
            park.Run(random.NextDouble() * MaxStepSeconds);
        }
        park.RunUntil(() => friends.TrueForAll(
            friend => friend.Self is not null && friend.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene));
    }

    private void PlayContests()
    {
        foreach (var pair in pairs)
            park.Server.Invoke(
                () => park.Server.Get<Relationships>().StrengthenRelationship(pair[0].Uid, pair[^1].Uid, Relationship.Invited));
        TakeFriendsTo(SceneType.MainScene);
        for (var contest = 1; contest <= ContestCount && TryReachContestPhase(ActivityState.Gaming); contest++)
        {
            foreach (var friend in friends.Where(friend => GetTeamId(friend) == 0))
                faults.Add($"{GetName(friend)} has no team in contest {contest}");
            // A friend without a partner is compared with themselves and never counts as torn. Two
            // friends who both have team 0 are equal here too, but the check above has already
            // reported them.
            foreach (var pair in pairs.Where(pair => GetTeamId(pair[0]) != GetTeamId(pair[^1])))
                faults.Add($"{GetName(pair[0])} and {GetName(pair[^1])} are torn in contest {contest}");
            // Waits for this contest to end. Otherwise the next wait for Gaming would succeed at
            // once, while the same contest is still running.
            TryReachContestPhase(ActivityState.Show);
        }
        TakeFriendsTo(SceneType.ParkScene);
    }

    /// <summary>
    /// Succeeds only when all friends are in the phase at the same check, and records the fault
    /// itself when time runs out. Each friend looks for an invitation every fifth second: f2 does
    /// so in seconds 3, 8 and 13.
    /// </summary>
    private bool TryReachContestPhase(ActivityState phase)
    {
        for (var second = 0; second < MaxPhaseSeconds; second++)
        {
            if (friends.TrueForAll(friend => friend.Do(() => DataManager.Instance.activityState) == phase)) return true;
            // Let only some of the friends answer each second, because people take their time.
            foreach (var friend in friends.Where((_, place) => (place + second) % 5 == 0))
                if (friend.Do(() => friend.World.FindFirst<AppleContestInviteeItemController>()) is { } invitation)
                    friend.Do(invitation.OnClickJoin);
            park.Run(1);
        }
        faults.Add($"it doesn't come to {phase}");
        return false;
    }

    /// <summary>Sends all friends to a ride at the same time. The two friends in each pair must ride together.</summary>
    private void RideInPairs(string entrance)
    {
        // These sets only grow, so someone whose ride is already over still counts as having
        // ridden. Pairs are compared by reference, which works because the arrays always come from
        // the pairs field.
        var (rode, informed, pairsTogether) = (new HashSet<ParkPlayer>(), new HashSet<ParkPlayer>(), new HashSet<ParkPlayer[]>());
        // Looks for hints after each frame, because one that comes and goes within a second would
        // escape the loop below. It must be removed again after the queue, or it would keep
        // running during later places.
        park.FrameFinished += FindInformedFriends;
        foreach (var friend in friends)
        {
            Partners.GiveCoins(park, friend, Coins);
            friend.WalkInto(entrance);
        }
        // Friends can invite each other only when they are in the same voice channel, which takes a few seconds.
        park.Run(MaxStepSeconds * 2);
        for (var second = 0; second < MaxQueueSeconds; second++)
        {
            foreach (var pair in pairs)
            {
                // Whoever has ridden or read that the ride is full is left alone, so nobody boards
                // a second time.
                foreach (var friend in pair.Where(friend => !rode.Contains(friend) && !informed.Contains(friend)))
                    ContinueBoarding(friend, pair);
                // Both must be riding at the same moment and share the activity on the server. Two
                // friends in separate carriages are therefore not together.
                if (pair.All(IsRiding) && park.Server.Get<PlayerInteractions>().FindPlayersSharingActivity(GetServerPlayer(pair[0]))
                    .Contains(GetServerPlayer(pair[^1])))
                    pairsTogether.Add(pair);
            }
            park.Run(1);
            rode.UnionWith(friends.Where(IsRiding));
        }
        park.FrameFinished -= FindInformedFriends;
        foreach (var friend in friends.Except(rode).Except(informed))
            faults.Add($"{GetName(friend)} neither rides at {entrance} nor reads why");
        // A pair is judged only if both rode. If one rode and the other read that the ride was
        // full, that is no fault.
        foreach (var pair in pairs.Where(pair => pair.Length > 1 && pair.All(rode.Contains)).Except(pairsTogether))
            faults.Add($"{GetName(pair[0])} and {GetName(pair[1])} ride apart at {entrance}");
        foreach (var friend in friends.Where(friend => CanPressButton(friend, "出发！"))) friend.Hand.Press(Key.Escape);
        // Only the carousel turns until its riders get off. All other rides end by themselves.
        if (entrance == Entrances[0]) friends.ForEach(friend => friend.Do(() => SceneParkController.SelfLeaveCarousel()));
        // Stops as soon as the last rider is off, and goes on after 90 seconds in any case.
        for (var second = 0; second < MaxRideSeconds && friends.Exists(IsRiding); second++) park.Run(1);
        park.Run(MaxStepSeconds);
        foreach (var friend in friends)
        {
            if (CanPressButton(friend, "好的")) friend.Press("好的");
            friend.Do(() => GameManager.Instance.SelfGetHomeImmediately());
            friend.Do(() => UIManager.Instance.ClearPopUpWindows());
        }
        park.Run(1);

        void FindInformedFriends() => informed.UnionWith(friends.Where(
            friend => friend.Do(() => friend.World.FindFirst<HintText>()?.m_Text?.Value) is { } hint && RideFullTexts.Any(hint.Contains)));
    }

    /// <summary>Takes the next step to get a player on a ride, such as inviting their friend.</summary>
    private static void ContinueBoarding(ParkPlayer friend, ParkPlayer[] pair)
    {
        // Takes one step per call and relies on being called again each second. An open friend
        // list comes first: the partner is found by the nickname their own client holds, then
        // ticked and confirmed. If they had to be moved closer, the next call searches the list
        // again.
        if (friend.Window is UIFriendListController list)
        {
            var name = pair[^1].Do(() => DataManager.Instance.nickName);
            var item = friend.Do(() => list.Object.GetAllBelow<UIFriendItem>().Find(item => item.nameText.Value == name));
            // The list shows only players who are near enough to talk, so move the friend closer.
            if (item is null)
            {
                pair[^1].Do(() => pair[^1].Self!.ForceSetPosition(friend.Self!.Transform.Position));
                return;
            }
            friend.Do(() => item.toggle.IsOn = true);
            friend.Do(list.OnClickEnsure);
            return;
        }
        // The order is a preference, as the first button that can be pressed wins. In a pair, the
        // first friend invites and the second joins, and either presses "出发！" only when the
        // earlier button isn't available.
        string[] words = pair.Length == 1 ? ["单人出发", "出发！"] : friend == pair[0] ? ["邀请好友", "出发！"] : ["加入", "出发！"];
        var word = words.FirstOrDefault(word => CanPressButton(friend, word));
        // With no fitting button, the second friend closes whatever window is open, except the
        // invitation they are waiting for. The first friend's windows stay open.
        if (word is not null) friend.Press(word);
        else if (friend != pair[0] && friend.Window is not (null or ParkFacilityInviteeController)) friend.Hand.Press(Key.Escape);
    }

    private static bool CanPressButton(ParkPlayer friend, string buttonText) =>
        friend.Do(() => ButtonSearch.Find(friend.World, buttonText) is { } button && ButtonSearch.GetPressObstacle(button) is null);

    /// <summary>
    /// Asks the server, not the client. The friend must be known there and be in a scene.
    /// </summary>
    private bool IsRiding(ParkPlayer friend) =>
        park.Server.Get<Facilities>().FindRide(GetServerPlayer(friend).Scene!, GetServerPlayer(friend)) is not null;

    private Server.Player GetServerPlayer(ParkPlayer friend) => park.Server.Find(friend.Uid)!;

    /// <summary>
    /// PlayContests takes 0 to mean that the friend has no team.
    /// </summary>
    private static int GetTeamId(ParkPlayer friend) => (int)friend.Do(() => DataManager.Instance.selfTeamID);
}
