namespace Client;

public sealed partial class SubGameBilliard
{
    /// <summary>One of the two teams in a billiards match.</summary>
    public sealed class Team
    {
        public List<long> PlayerUids { get; } = [];

        public int TeamId { get; init; }

        /// <summary>The player whose client sends requests for the whole team, or 0 if there is none yet.</summary>
        public long LeaderUid { get; set; }

        /// <summary>The player's teammate, or 0 if they have none.</summary>
        public long TeammateUid => PlayerUids.Find(uid => uid != DataManager.Instance.uid);

        public bool IsLeader(long uid) => uid == LeaderUid;

        public bool IsMember(long uid) => PlayerUids.Contains(uid);

        public bool AllMemberOffline() =>
            SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is not { } game || !PlayerUids.Exists(game.IsPlayerOnline);
    }
}
