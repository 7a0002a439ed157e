using DefProto;

namespace Client;

/// <summary>Shows the trains that other players are riding.</summary>
[Rides(FacilityType.TtrainStation, EventType.ParkTrainStationStateUpdate)]
public sealed partial class TrainController : IRide<TrainStationState>
{
    /// <summary>Maximum number of other players' trains. More would slow down the game.</summary>
    private const int MaxOtherTrains = 12;

    private readonly Dictionary<long, DynamicTrain> currentOtherTrains = [];

    public static IEnumerable<long> GetRiderUids(TrainStationState state) => state.Trains.Values.SelectMany(train => train.PlayerId);

    /// <summary>Creates the trains for other players' rides, except for rides that have already begun.</summary>
    private void OnParkTrainStationStateUpdate(IDictionary<int, TrainStationState> stations)
    {
        if (currentSelfTrain is not null || stations.Count == 0) return;
        var trains = stations.First().Value.Trains;
        if (trains.Values.Any(state => state.PlayerId.Contains(DataManager.Instance.uid))) return;
        var now = Now;
        foreach (var (id, state) in trains)
        {
            if (currentOtherTrains.ContainsKey(id)
                || currentOtherTrains.Count >= MaxOtherTrains
                || state.BeginTimestamp < now
                || CreateTrain() is not { } ride)
                continue;
            ride.trainId = id;
            // A player who is riding alone sits in the second seat.
            (ride.uid1, ride.uid2) = state.PlayerId is [var first, var second] ? (first, second) : (0, state.PlayerId.FirstOrDefault());
            currentOtherTrains.Add(id, ride);
            TimerScheduler.Instance.CallAt(state.BeginTimestamp, () =>
            {
                // Since the train was created, the player may have left the park, or started a ride of their own. The riders may have got
                // off.
                if (currentOtherTrains.GetValueOrDefault(id) != ride || !ride.train.IsAlive) return;
                var hasRiders = ParkDataManager.Instance.TrainStationStates.Values.Any(station => station.Trains.ContainsKey(id));
                if (currentSelfTrain is null && hasRiders) StartOtherTrain(ride);
                else StopOtherTrain(ride);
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
        RemoveTrain(ride);
        currentOtherTrains.Remove(ride.trainId);
        ShowRestingTrain();
    }

    private void StopAllOtherTrain()
    {
        foreach (var ride in currentOtherTrains.Values.ToArray()) StopOtherTrain(ride);
    }
}
