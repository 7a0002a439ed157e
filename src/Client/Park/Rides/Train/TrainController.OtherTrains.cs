using DefProto;

namespace Client;

/// <summary>The trains that others ride in.</summary>
[Rides(FacilityType.TtrainStation, EventType.ParkTrainStationStateUpdate)]
public sealed partial class TrainController : IRide<TrainStationState>
{
    private readonly Dictionary<long, DynamicTrain> currentOtherTrains = [];

    public static IEnumerable<long> Riders(TrainStationState state) => state.Trains.Values.SelectMany(train => train.PlayerId);

    /// <summary>Has the trains that are about to leave go round. One that is under way already is not shown.</summary>
    private void OnParkTrainStationStateUpdate(IDictionary<int, TrainStationState> stations)
    {
        if (currentSelfTrain is not null || stations.Count == 0) return;
        var trains = stations.First().Value.Trains;
        if (trains.Values.Any(known => known.PlayerId.Contains(DataManager.Instance.uid))) return;
        var now = Now;
        foreach (var (id, known) in trains)
        {
            if (currentOtherTrains.ContainsKey(id) || known.BeginTimestamp < now || MakeTrain() is not { } made) continue;
            made.trainId = id;
            // Whoever rides alone has the second seat for themselves, too.
            (made.uid1, made.uid2) = known.PlayerId is [var first, var second] ? (first, second) : (0, known.PlayerId.FirstOrDefault());
            currentOtherTrains.Add(id, made);
            TimerScheduler.Instance.CallAt(known.BeginTimestamp, () =>
            {
                // The scene may have been left, or the player's own ride have begun.
                if (currentOtherTrains.GetValueOrDefault(id) != made || !made.train.IsAlive) return;
                if (currentSelfTrain is null) StartOtherTrain(made);
                else StopOtherTrain(made);
            });
        }
    }

    private void StartOtherTrain(DynamicTrain ride)
    {
        ride.train.IsActive = true;
        Seat(GameManager.Instance.GetPlayer(ride.uid2), ride.seat2);
        Seat(GameManager.Instance.GetPlayer(ride.uid1), ride.seat1);
        ShowRestingTrain();
        if (ride.train.Get<Carriage>() is not { } carriage) return;
        carriage.dynamicTrain = ride;
        carriage.endCallBack = _ => StopOtherTrain(ride);
        carriage.Run(false, false, null);
    }

    private void StopOtherTrain(DynamicTrain ride)
    {
        Release(ride);
        currentOtherTrains.Remove(ride.trainId);
        ShowRestingTrain();
    }

    private void StopAllOtherTrain()
    {
        foreach (var ride in currentOtherTrains.Values.ToArray()) StopOtherTrain(ride);
    }
}
