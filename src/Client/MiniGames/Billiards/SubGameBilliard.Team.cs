namespace Client;

public sealed partial class SubGameBilliard
{
    /// <summary>One side of the match.</summary>
    public sealed class Team
    {
        public List<long> PlayerUids { get; } = [];

        public int TeamId { get; init; }

        /// <summary>Who speaks for the team; 0 until somebody does.</summary>
        public long LeaderUid { get; set; }

        /// <summary>The first who isn't the player; 0 for nobody.</summary>
        public long TeammateUid => PlayerUids.Find(uid => uid != DataManager.Instance.uid);

        public bool IsLeader(long uid) => uid == LeaderUid;

        public bool IsMember(long uid) => PlayerUids.Contains(uid);

        public bool AllMemberOffline() =>
            SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is not { } game || !PlayerUids.Exists(game.IsPlayerOnline);
    }
}
