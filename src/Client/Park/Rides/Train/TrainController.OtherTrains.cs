using DefProto;

namespace Client;

/// <summary>Shows the trains in which other players ride.</summary>
[Rides(FacilityType.TtrainStation, EventType.ParkTrainStationStateUpdate)]
public sealed partial class TrainController : IRide<TrainStationState>
{
    private readonly Dictionary<long, DynamicTrain> currentOtherTrains = [];

    public static IEnumerable<long> Riders(TrainStationState state) => state.Trains.Values.SelectMany(train => train.PlayerId);

    /// <summary>Prepares trains for other players' rides that are about to begin. Rides that have already begun aren't shown.</summary>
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
            // Someone who rides alone sits on the second seat.
            (made.uid1, made.uid2) = known.PlayerId is [var first, var second] ? (first, second) : (0, known.PlayerId.FirstOrDefault());
            currentOtherTrains.Add(id, made);
            TimerScheduler.Instance.CallAt(known.BeginTimestamp, () =>
            {
                // By now, the player may have left the scene, or started a ride of their own.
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
